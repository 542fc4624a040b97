import { services, start, type Module, type Services } from '@/app/registry'
import { nextTask } from '@/store'
import { wantsRetry } from './wantsRetry'

/** The sets of modules that are not there at start, but come with the first screen that needs them. */
export type BundleName = 'cards' | 'rail'

type LoadBundle = () => Promise<{ default: Module[] }>

const loaders = new Map<BundleName, LoadBundle>()
const started = new Set<BundleName>()

export function defineBundle(name: BundleName, load: LoadBundle): void {
  loaders.set(name, load)
}

/** For callers that show a failure in their own way. */
export async function needQuietly(name: BundleName): Promise<Services> {
  if (!started.has(name)) {
    // Asking for its many files is work enough for one task.
    await nextTask()
    const { default: modules } = await loaders.get(name)!()
    // Several may have waited for it.
    if (!started.has(name)) start(modules)
    started.add(name)
  }
  return services
}

/** When something fails to arrive, the user can try again. It is rejected when they give up, or never asked for it. */
export const untilGivenUp = <T>(load: () => Promise<T>, isAskedFor = () => true): Promise<T> =>
  load().catch(async (failure: unknown) => {
    if (isAskedFor() && (await wantsRetry())) return untilGivenUp(load)
    throw failure
  })

/** The services, with those of a bundle among them: `const { cardModal } = await need('cards')`. */
export const need = (name: BundleName): Promise<Services> => untilGivenUp(() => needQuietly(name))

/** Loads code that uses the services of a bundle, together with it: `needing('cards', () => import('./Board.vue'))`. */
export function needing<T>(name: BundleName, load: () => Promise<T>): () => Promise<T> {
  return async () => (await Promise.all([load(), needQuietly(name)]))[0]
}
