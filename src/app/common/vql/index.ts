export * from './notation'
export * from './renamed'
export * from './renamedView'
export * from './vql'
