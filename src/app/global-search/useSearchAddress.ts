import { shallowReactive, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { tryLater } from '@/app/common/records/tryLater'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { View } from '@/services/records'
import { isClosed, isPassing, type LoadFailure } from '@/store'

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

interface AddressedView {
  /** The view that shows in place of one that is gone, or somebody else's. */
  standIn: View | null
  /** The view could not be loaded. */
  failed: boolean
  retry: () => void
}

/** Keeps the address of the search page and the view of its context in step, in both directions. */
export function useSearchAddress(screen: Screen): AddressedView {
  const { cardModal, globalSearchContext: context, router, viewStore } = useServices()
  const route = router.currentRoute
  const newest = latest()
  const state: AddressedView = shallowReactive({ standIn: null, failed: false, retry: () => void read() })
  let stopTrying = () => {}
  /** The id in the address, as the context was last told it or has put it there. */
  let known: string | undefined

  /** A view that this device holds may be old: it shows until the server has answered. */
  async function fetchView(id: string): Promise<void> {
    await viewStore.whenRestored()
    if (!/^\d+$/.test(id)) return
    const loading = viewStore.loader().get.load(id)
    if (!viewStore.exists(id)) return void (await loading)
    loading.catch((failure: LoadFailure) => {
      if (!isClosed(failure) || known !== id) return
      known = undefined
      void read()
    })
  }

  async function read(): Promise<void> {
    if (!context.isEnabled()) return
    const [v, q, mode] = ['v', 'q', 'mode'].map((key) => textOf(route.value.query[key]))
    if (v && v === known) return
    known = v
    stopTrying()
    const loading = v ? fetchView(v) : viewStore.whenRestored()
    const failure = await newest(
      loading.then(
        () => undefined,
        (reason: LoadFailure) => reason,
      ),
    )
    state.failed = !!failure && !isClosed(failure)
    if (failure && state.failed) {
      context.reset()
      known = undefined
      stopTrying = tryLater(state.retry, !isPassing(failure))
      return
    }
    if (v) {
      context.setViewFromId(v)
      state.standIn = failure ? context.latestView : null
      // Another view that shows in its place is no step away from it.
      if (String(context.latestView?.id) !== v) known = undefined
      return
    }
    const props: Partial<View> = q ? { filter: q } : mode ? { mode } : { filter_scopes: null }
    void context.setView({ ...context.startDraft(props) })
  }

  function write(): void {
    const view = context.activeView
    if (!context.isEnabled() || view !== context.latestView) return
    const v = view ? String(view.id) : undefined
    if (v === known) return
    // Back leads from the changes of a saved view to that view, and never to an address that names none.
    const isStep = !!view?.from_view_id && String(view.from_view_id) === known
    known = v
    void router[isStep ? 'push' : 'replace']({ name: 'search', query: { v } })
  }

  watch(() => route.value.name === 'search' && JSON.stringify(route.value.query), read, { immediate: true })
  cardModal.followAddress(screen)
  context.onForScreen(screen, 'activeViewChanged', write)
  screen.whenEnded(() => {
    newest.cancel()
    stopTrying()
    context.reset()
  })
  return state
}
