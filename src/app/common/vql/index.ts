export * from './vql'
