/** Items that may be drawn anew in one frame, by all lists together. */
const BUDGET = 12
/** Of those, by lists that don't show yet. */
const AHEAD = 4

/** Draws something, and answers how many items were new. */
type Step = () => number

const waiting = new Map<Step, boolean>()
let spent = 0
let frame = 0

function nextFrame(): void {
  frame = 0
  spent = 0
  const steps = [...waiting].sort(([, a], [, b]) => Number(a) - Number(b))
  waiting.clear()
  for (const [step, isAhead] of steps) takeTurn(step, isAhead)
}

/** Runs `step` at once, or in one of the next frames if others have filled this one. What shows comes first. */
export function takeTurn(step: Step, isAhead = false): void {
  frame ||= requestAnimationFrame(nextFrame)
  if (spent >= (isAhead ? AHEAD : BUDGET)) waiting.set(step, isAhead)
  else spent += step()
}

export const leaveTurn = (step: Step): void => void waiting.delete(step)
