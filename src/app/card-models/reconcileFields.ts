import { recognizeSaved, type Edits, type Versions } from '@/app/common/panels/mergeEdits'
import { holds } from '@/app/common/records/write'
import { offerTextOfField } from '@/app/common/text/offerTypedText'
import type { Attribute } from '@/services/records'
import { isEqual } from '@/store'
import { asSaved } from './fieldActions'

type Field = Partial<Attribute>

/** However often the form is saved, each is told of once. */
const told = new Set<unknown>()

/**
 * For a form that saves a list of fields whole: what was edited, over the fields as they are stored now. New ones that an
 * earlier try has saved get their ids. Those that somebody else has deleted would come back without their values, so they
 * are left out; the user hears of it if they were changed.
 */
export function reconcileFields<F extends Field>(
  { original, edited, stored }: Versions<readonly F[]>,
  tried: readonly F[],
): Edits<F[]> {
  const isSaved = (held: F, field: F) => holds(held, asSaved(field))
  const known = recognizeSaved({ original, edited, stored }, tried, isSaved)
  const isThere = (field: F) => {
    const find = (list: readonly F[]) => list.find(({ id }) => id === field.id)
    const before = find(known.original)
    if (!field.id || !before || find(stored)) return true
    if (!isEqual(field, before) && !told.has(field.id)) offerTextOfField(field.name ?? '')
    told.add(field.id)
    return false
  }
  return { original: known.original, edited: known.edited.filter(isThere) }
}
