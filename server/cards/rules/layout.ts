import type { Attribute } from '../../../src/services/records.ts'
import type { StoredModel, StoredProject } from '../../db.ts'
import { baseFields, modelChain } from './fields.ts'

/** Container, the number of base fields before it, and an order where several stand at one place, the highest first. */
type Place = [string | null, number | null, number]

const placeOf = (field: Attribute, projectId: number): Place =>
  field.positions?.[projectId] ?? [field.container ?? null, null, 0]

const byPosition = (a: Attribute, b: Attribute) => (a.position ?? 0) - (b.position ?? 0)

/**
 * The fields of one container as the screens show them: those that every card has in the order of their `position`,
 * and among them those of the card type, each at its place in this project.
 */
function fieldsIn(
  container: string | null,
  base: Attribute[],
  own: Attribute[],
  projectId: number,
): Attribute[] {
  const isHere = (held: string | null | undefined) => held === '*' || (held || null) === container
  const line = base.filter((field) => isHere(field.container)).sort(byPosition)
  const here = own
    .map((field) => ({ field, place: placeOf(field, projectId) }))
    .filter(({ place }) => isHere(place[0]))
  const placed = here
    .filter(({ place }) => place[1] !== null)
    .sort(({ place: a }, { place: b }) => a[1]! - b[1]! || b[2] - a[2])
  placed.forEach(({ field, place }, offset) => line.splice(place[1]! + offset, 0, field))
  const others = here.filter(({ place }) => place[1] === null).map(({ field }) => field)
  return [...line, ...others.sort(byPosition)]
}

interface Destination {
  project: StoredProject
  /** The card type on whose cards the field was moved. */
  model: StoredModel | undefined
  container: string | null
  position: number
}

/** Moves a field to a place in a container; answers every field whose place is written anew. */
export function placeField(
  field: Attribute,
  { project, model, container, position }: Destination,
): Attribute[] {
  const base = baseFields(project)
  const own = modelChain(model).flatMap(({ attributes }) => attributes)
  const line = fieldsIn(container, base, own, project.id).filter((other) => other !== field)
  line.splice(Math.max(position, 0), 0, field)

  field.container = container
  let before = 0
  line.forEach((each, index) => {
    if (base.includes(each)) each.position = ++before
    else {
      const place: [string | null, number, number] = [each.container ?? null, before, line.length - index]
      each.positions = { ...each.positions, [project.id]: place }
    }
  })
  return line
}
