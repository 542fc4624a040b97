import { onScopeDispose, watch } from 'vue'
import { services } from '@/app/registry'
import { closeWithPage, openNow } from './closing'

const returns = new Set<() => void>()

/**
 * What is opened in a page's place is a step in the browser's history, at the page's own address: "Back" leads to the
 * page again, "Forward" or a reload to what was open. Without an id, `open` closes it.
 *
 * The answer opens what a link has named. That is no step of its own: "Back" leads to the link.
 */
export function leadBack<Id extends number | string>(
  opened: () => Id | null | undefined,
  open: (id?: Id) => void,
): (id: Id) => void {
  const { router } = services
  const { history } = router.options
  /** Where the history has it, while it is open. */
  let step: number | undefined
  let below = openNow()

  function write(id?: Id, isNamed = false): void {
    // The address of a draft stands nowhere else.
    const state = { draft: history.state.draft, opened: id, isNamed }
    void router.push({ ...router.currentRoute.value, state, replace: isNamed, force: true })
  }

  function follow(): void {
    const { opened: id, position } = history.state as { opened?: Id; position: number }
    if (id !== undefined) {
      step = position
      if (id !== opened()) open(id)
    } else if (step !== undefined && position < step) {
      step = undefined
      closeWithPage(below)
      open()
    }
  }
  follow()
  onScopeDispose(router.afterEach((_to, _from, failure) => void (failure ?? follow())))

  watch(opened, (id, former) => {
    const { isNamed, opened: ofStep } = history.state
    if (id && id !== ofStep) {
      below = openNow()
      write(id)
    } else if (!id && ofStep !== undefined && ofStep === former) {
      step = undefined
      if (isNamed) write(undefined, true)
      else router.back()
    }
  })

  const close = () => void (opened() && open())
  returns.add(close)
  onScopeDispose(() => returns.delete(close))
  return (id) => write(id, true)
}

/** For links to the page that is there already. */
export function returnToPage(): void {
  for (const close of returns) close()
}
