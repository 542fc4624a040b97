import { watch } from 'vue'

/** How long a finger rests on an item before it is lifted. A shorter touch scrolls or taps. */
const TOUCH_DELAY = 200
/** A finger that moves further than this before the item is lifted wants to scroll. */
const TOUCH_SLACK = 8

/** Parts of an item that handle presses themselves. */
const CONTROLS = 'input, textarea, select, [contenteditable="true"], [data-no-drag]'

export interface LiftOptions {
  /** Pixels a mouse moves, and milliseconds its press lasts, before a drag starts. */
  distance?: number
  delay?: number
  /** Milliseconds a finger rests before. */
  rest?: number
  /** A finger that goes sideways drags, too. */
  sideways?: boolean
}

/** Whether a press may become a drag. */
export const mayLift = ({ button, isPrimary, target }: PointerEvent): boolean =>
  button === 0 && isPrimary && !(target as Element).closest(CONTROLS)

/** A press that may become a drag selects no text, and the browser drags no links and pictures. */
export function keepFromBrowser(signal: AbortSignal): void {
  for (const name of ['selectstart', 'dragstart'] as const)
    window.addEventListener(name, (event) => event.preventDefault(), { signal })
}

/** Lifts what is pressed once the mouse has moved, or the finger has rested. Aborted when nothing is to come of it. */
export function awaitLift(
  pressed: PointerEvent,
  { distance = 6, delay = 0, rest = TOUCH_DELAY, sideways = false }: LiftOptions,
  lift: (at: PointerEvent) => void,
): AbortController {
  const touch = pressed.pointerType === 'touch'
  const began = performance.now()
  const waiting = new AbortController()
  const { signal } = waiting
  const start = (at: PointerEvent) => {
    waiting.abort()
    lift(at)
  }
  const onMove = (move: PointerEvent) => {
    if (move.pointerId !== pressed.pointerId) return
    const [x, y] = [move.clientX - pressed.clientX, move.clientY - pressed.clientY].map(Math.abs)
    const moved = Math.hypot(x, y)
    if (touch) {
      if (moved <= TOUCH_SLACK) return
      if (sideways && x > y) start(move)
      else waiting.abort()
    } else if (moved >= distance && performance.now() - began >= delay) {
      start(move)
    }
  }
  keepFromBrowser(signal)
  const lifting = touch ? setTimeout(() => start(pressed), rest) : undefined
  signal.addEventListener('abort', () => clearTimeout(lifting))
  window.addEventListener('pointermove', onMove, { signal })
  for (const name of ['pointerup', 'pointercancel'] as const)
    window.addEventListener(name, () => waiting.abort(), { signal })
  return waiting
}

/** Escape calls off what a press has begun. Letting go means nothing any more then. */
export function callOffByEscape(signal: AbortSignal, callOff: () => void): void {
  const listen = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.stopPropagation()
    callOff()
    window.addEventListener('pointerup', swallowClick, { once: true })
  }
  window.addEventListener('keydown', listen, { signal, capture: true })
}

interface Follower {
  move: (event: PointerEvent) => void
  /** What lies under a resting pointer changes while a list scrolls. */
  scroll?: () => void
  key?: (event: KeyboardEvent) => void
  /** The pointer lets go. With Escape, under a message, or when the browser takes it away, nothing is dropped. */
  end: (isDrop: boolean) => void
}

/** Tells where a lifting pointer goes, until aborted. The press means nothing else to the page meanwhile. */
export function followPointer(pressed: PointerEvent, { move, scroll, key, end }: Follower): AbortController {
  const following = new AbortController()
  const { signal } = following
  let hasMoved = false
  const mine = (run: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pressed.pointerId) run(event)
  }
  const follow = (event: PointerEvent) => {
    hasMoved = true
    move(event)
  }
  const up = (event: PointerEvent) => {
    if (hasMoved || event.pointerType !== 'touch') swallowClick()
    end(true)
  }
  // Nobody sees what lies below a message that opens. It takes the focus.
  const cover = ({ target }: FocusEvent) => {
    const message = (target as Element).closest('[aria-modal]')
    if (message && !message.contains(pressed.target as Node)) end(false)
  }
  // The touched element may leave the page; touches are told to it all the same, and to nobody else then.
  const keepStill = (event: Event) => event.cancelable && event.preventDefault()
  pressed.target?.addEventListener('touchmove', keepStill, { signal, passive: false })
  window.addEventListener('pointermove', mine(follow), { signal })
  window.addEventListener('pointerup', mine(up), { signal })
  window.addEventListener(
    'pointercancel',
    mine(() => end(false)),
    { signal },
  )
  window.addEventListener('focusin', cover, { signal })
  callOffByEscape(signal, () => end(false))
  for (const name of ['keydown', 'keyup'] as const)
    window.addEventListener(name, (event) => key?.(event), { signal, capture: true })
  if (scroll) window.addEventListener('scroll', scroll, { signal, capture: true, passive: true })
  keepFromBrowser(signal)
  // A long touch asks for a menu, too.
  window.addEventListener('contextmenu', (event) => event.preventDefault(), { signal, capture: true })
  return following
}

/** Lifts what is pressed as soon as `isBusy` ends, where the pointer is by then. Aborted when that lets go before. */
export function holdWhile(
  isBusy: () => boolean,
  pressed: PointerEvent,
  at: PointerEvent,
  lift: (at: PointerEvent) => void,
): AbortController {
  const holding = followPointer(pressed, { move: (event) => (at = event), end: () => holding.abort() })
  const end = watch(
    isBusy,
    () => {
      holding.abort()
      lift(at)
    },
    { flush: 'post' },
  )
  holding.signal.addEventListener('abort', end)
  return holding
}

/** The click that ends a drag must not open what was dragged. */
export function swallowClick(): void {
  const swallow = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  window.addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => window.removeEventListener('click', swallow, { capture: true }))
}
