import { computeMoveBounds } from '@/store'

/**
 * Where an item of an ordered list stands after another one has moved. Without a current position the other one has
 * entered the list, without a new one it has left.
 */
export function positionAfterMove(
  position: number,
  otherFrom: number | null | undefined,
  otherTo: number | null | undefined,
): number {
  const { shift, lower, upper } = computeMoveBounds(otherFrom, otherTo)
  return position >= lower && (upper === null || position <= upper) ? position + shift : position
}
