export * from './notation'
export * from './renamed'
export * from './vql'
