import type { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { settingsToSave } from '@/app/common/panels/changesToSave'
import { changesOf, type Edits } from '@/app/common/panels/mergeEdits'
import { services } from '@/app/registry'
import type { Attribute } from '@/services/records'
import { answersIn, missingFields, valuesOf, type Answers } from '../answers'
import { formToAttributeGroup } from '../RequestFormAttributeGroup'
import type { TrackedRequest } from '../requestStore'

/** Saves what a sender has corrected. The answers are sent together: the others go out as they now stand on the card. */
export async function saveAnswers(
  request: TrackedRequest,
  fields: AttributeGroup,
  edits: Edits<Answers>,
): Promise<TrackedRequest> {
  const { cardGroupTypeStore, requestActions, requestStore } = services
  const idsOf = (fits: (field: Attribute) => unknown) => fields.filter(fits).map(({ id }) => String(id))
  const texts = idsOf(({ type }) => type === 'text' || type === 'content')
  const picks = idsOf((field) => cardGroupTypeStore.tryGet(field.group_type_id)?.one_group_per_card)
  // The server empties every question of the form that isn't sent, also those that the page doesn't show yet.
  const read = async () => {
    const stored = await requestStore.loader().get.load(request.token)
    return answersIn(formToAttributeGroup(stored.form), valuesOf(stored))
  }
  const answers = await settingsToSave({ ...edits, read }, texts)
  // Of two single picks only one can stand.
  const changes = changesOf(edits)
  for (const id of picks) if (id in changes) answers[id] = changes[id]
  // The team may have emptied what the form demands. Its sender still sees that answer, and means to keep it.
  for (const { id } of missingFields(request.form, answers)) answers[id!] = edits.edited[id!]
  return requestActions.updateFields(request, answers)
}
