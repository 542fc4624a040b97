import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { settingsToSave } from '@/app/common/panels/changesToSave'
import { changesOf } from '@/app/common/panels/mergeEdits'
import { touch } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute } from '@/services/records'
import type { FieldPlace } from '../fieldComponents'

type Definition = Pick<FieldPlace, 'attributeGroup' | 'attribute'>

/** What people set in a field. */
export const settingsOf = ({ name, type, description, default_value, options, is_pii }: Attribute) => ({
  ...{ name, type, is_pii },
  options: options ?? {},
  description: description || null,
  default_value: default_value === '' ? null : default_value,
})

/**
 * Saves what was changed of a field, since it was as in `original`. Answers false after a refusal, which leaves the
 * field as it was.
 */
export async function updateDefinition(
  { attributeGroup, attribute }: Definition,
  changed: Partial<Attribute>,
  original = settingsOf(attribute),
): Promise<boolean> {
  const edited = settingsOf({ ...attribute, ...original, ...changed })
  const update = (field: Attribute) =>
    attributeGroup.update(field).then(
      () => true,
      () => false,
    )
  // The fields of card types belong to their store, which takes the server's answer.
  if (attributeGroup instanceof ModelAttributeGroup) {
    const { cardModelStore } = services
    const read = () => cardModelStore.loader().loadField(attribute).then(settingsOf)
    return settingsToSave({ original, edited, read }, ['description']).then(
      (settings) => update({ ...(cardModelStore.getAttribute(attribute.id) ?? attribute), ...settings }),
      () => false,
    )
  }

  const changes = changesOf({ original, edited })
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
