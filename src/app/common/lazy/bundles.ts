import { services, start, type Module, type Services } from '@/app/registry'

/** The sets of modules that are not there at start, but come with the first screen that needs them. */
export type BundleName = 'cards'

type LoadBundle = () => Promise<{ default: Module[] }>

const loaders = new Map<BundleName, LoadBundle>()
const started = new Set<BundleName>()

export function defineBundle(name: BundleName, load: LoadBundle): void {
  loaders.set(name, load)
}

/** The services, with those of a bundle among them: `const { cardModal } = await need('cards')`. */
export async function need(name: BundleName): Promise<Services> {
  if (!started.has(name)) {
    const { default: modules } = await loaders.get(name)!()
    // Several may have waited for it.
    if (!started.has(name)) start(modules)
    started.add(name)
  }
  return services
}

/** Loads code that uses the services of a bundle, together with it: `needing('cards', () => import('./Board.vue'))`. */
export function needing<T>(name: BundleName, load: () => Promise<T>): () => Promise<T> {
  return async () => (await Promise.all([load(), need(name)]))[0]
}
