/** Lists that may draw more in one frame. */
const TURNS = 5

const waiting = new Set<() => void>()
let taken = 0
let frame = 0

function nextFrame(): void {
  frame = 0
  taken = 0
  const steps = [...waiting].slice(0, TURNS)
  for (const step of steps) waiting.delete(step)
  steps.forEach(takeTurn)
}

/** Runs `step` at once, or in one of the next frames if others have filled this one. */
export function takeTurn(step: () => void): void {
  frame ||= requestAnimationFrame(nextFrame)
  if (taken >= TURNS) waiting.add(step)
  else {
    taken++
    step()
  }
}

export const leaveTurn = (step: () => void): void => void waiting.delete(step)
