export * from './translation'
