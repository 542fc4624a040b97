import { alerting } from '@/app/common/records/write'
import { touch } from '@/app/live'
import type { Attribute } from '@/services/records'
import type { FieldPlace } from '../fieldComponents'

/** Saves a change of a field. Answers false after a refusal, which leaves the field as it was. */
export function updateDefinition(
  { attributeGroup, attribute }: Pick<FieldPlace, 'attributeGroup' | 'attribute'>,
  changes: Partial<Attribute>,
): Promise<boolean> {
  const changed = { ...attribute, ...changes }
  return new Promise((resolve) => {
    const saved = () => {
      // What the server answers has reached the fields of card types by now.
      if (attribute.model_id === undefined) touch(Object.assign(attribute, changes))
      resolve(true)
    }
    attributeGroup.update(changed, saved, alerting(() => resolve(false)))
  })
}
