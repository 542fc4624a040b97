/** Items that may be drawn anew in one frame, by all lists together: the more, the quicker the frames have been. */
const BUDGET = { least: 4, most: 32 }
/** Of those, by lists that don't show yet. */
const AHEAD = 4
/** Milliseconds. A frame that was over by then could have held twice as much. */
const QUICK = 25

/** Draws something, where possible no more than `allowance` items, and answers how many were new. */
type Step = (allowance: number) => number

const waiting = new Map<Step, boolean>()
let budget = BUDGET.least
let spent = 0
let frame = 0
let began = 0
let hasNewView = false

function nextFrame(): void {
  const took = performance.now() - began
  const isFirst = hasNewView
  hasNewView = false
  if (isFirst) budget = BUDGET.least
  else if (took < QUICK && spent >= budget) budget = Math.min(budget * 2, BUDGET.most)
  else if (took > 2 * QUICK) budget = Math.max(budget / 2, BUDGET.least)
  frame = 0
  spent = 0
  const steps = [...waiting].sort(([, a], [, b]) => Number(a) - Number(b))
  for (const [step, isAhead] of steps) (isFirst && isAhead ? awaitTurn : takeTurn)(step, isAhead)
}

/** Runs `step` in one of the next frames. */
export function awaitTurn(step: Step, isAhead = false): void {
  requestFrame()
  waiting.set(step, isAhead)
}

/** Runs `step` at once, or in one of the next frames if others have filled this one. What shows comes first. */
export function takeTurn(step: Step, isAhead = false): void {
  requestFrame()
  const allowance = (isAhead ? AHEAD : budget) - spent
  if (allowance <= 0) return void waiting.set(step, isAhead)
  // If it has more to draw, it waits behind the others: a long list doesn't keep those beside it empty.
  waiting.delete(step)
  spent += step(allowance)
}

/** Setting up a view uses up this turn. The next still comes before it is painted: it is short, and all for what shows. */
export function beginView(): void {
  requestFrame()
  spent = budget
  hasNewView = true
}

export const leaveTurn = (step: Step): void => void waiting.delete(step)

function requestFrame(): void {
  if (frame) return
  frame = requestAnimationFrame(nextFrame)
  began = performance.now()
}
