/** Items that may be drawn anew in one frame, by all lists together. */
const BUDGET = 12

/** Draws something, and answers how many items were new. */
type Step = () => number

const waiting = new Set<Step>()
let spent = 0
let frame = 0

function nextFrame(): void {
  frame = 0
  spent = 0
  const steps = [...waiting]
  waiting.clear()
  steps.forEach(takeTurn)
}

/** Runs `step` at once, or in one of the next frames if others have filled this one. */
export function takeTurn(step: Step): void {
  frame ||= requestAnimationFrame(nextFrame)
  if (spent >= BUDGET) waiting.add(step)
  else spent += step()
}

export const leaveTurn = (step: Step): void => void waiting.delete(step)
