import type { Versions } from '@/app/common/panels/mergeEdits'
import { offerTextOfField } from '@/app/common/text/offerTypedText'
import type { Attribute } from '@/services/records'
import { isEqual } from '@/store'

/**
 * The edited fields but for those that somebody else has deleted since the form opened: saved again, they would come back
 * without their values. The user hears of those that were changed.
 */
export function withoutDeleted<Field extends Partial<Attribute>>({
  original,
  edited,
  stored,
}: Versions<readonly Field[]>): Field[] {
  return edited.filter((field) => {
    const find = (list: readonly Field[]) => list.find(({ id }) => id === field.id)
    const before = find(original)
    if (!field.id || !before || find(stored)) return true
    if (!isEqual(field, before)) offerTextOfField(field.name ?? '')
    return false
  })
}
