import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { touch } from '@/app/live'
import type { Attribute } from '@/services/records'
import type { FieldPlace } from '../fieldComponents'

type Definition = Pick<FieldPlace, 'attributeGroup' | 'attribute'>

/** Saves a change of a field. Answers false after a refusal, which leaves the field as it was. */
export async function updateDefinition(
  { attributeGroup, attribute }: Definition,
  changes: Partial<Attribute>,
): Promise<boolean> {
  const update = (field: Attribute) =>
    attributeGroup.update(field).then(
      () => true,
      () => false,
    )
  // The fields of card types belong to their store, which takes the server's answer.
  if (attributeGroup instanceof ModelAttributeGroup) return update({ ...attribute, ...changes })

  const before = Object.keys(changes).map((key) => [key, attribute[key as keyof Attribute]])
  touch(Object.assign(attribute, changes))
  const isSaved = await update(attribute)
  if (!isSaved) touch(Object.assign(attribute, Object.fromEntries(before) as Partial<Attribute>))
  return isSaved
}

/** A blank name leaves the old one: there would be nothing left to click. */
export function renameField(place: Definition, typed: string): boolean | Promise<boolean> {
  const name = typed.trim()
  return !name || name === place.attribute.name || updateDefinition(place, { name })
}
