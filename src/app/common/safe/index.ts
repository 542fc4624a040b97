export * from './safe'
