/**
 * The position of a card that was dragged among its siblings, given the positions of all in their new order. Positions
 * count through the whole workspace, so the card takes that of the one it has passed last.
 */
export function siblingPosition(positions: readonly number[], index: number, movedDown: boolean): number {
  const step = movedDown ? 1 : -1
  const own = positions[index]
  const [passed, ahead] = [positions[index - step], positions[index + step]] as (number | undefined)[]
  let position = own
  if (passed !== undefined) position = Math.sign(own - passed) === step ? passed + step : passed
  else if (ahead !== undefined) position = ahead - step

  const highest = Math.max(1, ...positions)
  return Math.min(highest, Math.max(position, Math.min(highest, ...positions)))
}
