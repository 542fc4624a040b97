import type { Off } from '@/store/emitter'

export type ClosingReason = 'escape key press' | 'back' | 'page left'

/** What lies over the page: a menu, a sheet, a dialog and, on a phone, the sidebar. */
export interface Closable {
  close(reason: ClosingReason): void
  /** It stays when the user goes to another page. Everything else goes with the page that it was opened on. */
  ofApplication?: boolean
}

/** In the order of opening. */
let open: readonly Closable[] = []
let followOpen = () => {}

function setOpen(closables: Closable[]): void {
  open = closables
  followOpen()
}

export function addClosable(closable: Closable): Off {
  setOpen([...open, closable])
  return () => setOpen(open.filter((other) => other !== closable))
}

/** To be given to `closeWithPage`, so that it leaves this open. */
export const openNow = (): readonly Closable[] => open

export function closeWithPage(kept: readonly Closable[] = []): void {
  for (const closable of open.toReversed())
    if (!closable.ofApplication && !kept.includes(closable)) closable.close('page left')
}

/** What the gesture "Back" does first. Answers whether anything was open. */
export function closeNewest(): boolean {
  const newest = open.at(-1)
  newest?.close('back')
  return !!newest
}

declare class CloseWatcher {
  onclose: () => void
  destroy(): void
}

/** Hears of the gesture in a phone's browser, as far as that tells. */
export function watchBackGesture(): void {
  if (!('CloseWatcher' in window)) return
  let watcher: CloseWatcher | undefined
  let isEscape = false
  // A watcher hears the key, too, which has found its own listener by then.
  const noteKey = ({ key }: KeyboardEvent) => {
    isEscape = key === 'Escape'
    setTimeout(() => (isEscape = false))
  }
  window.addEventListener('keydown', noteKey, true)

  // One at a time: a single gesture ends all those that were made without a touch.
  followOpen = () => {
    watcher?.destroy()
    watcher = open.length ? new CloseWatcher() : undefined
    if (!watcher) return
    watcher.onclose = () => {
      if (!isEscape) closeNewest()
      followOpen()
    }
  }
}
