/*
 * Serves the reading and changing of single field values, and the choices offered for them. The
 * changing routes share `write` and differ only in the function they hand it, which makes the new
 * value out of the sent one and the held one. A mirror keeps no values here: routes go from the
 * card asked for to its source and work on that.
 */
import type { FieldValue } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db } from '../db.ts'
import { openProjects } from '../projects/answers.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { userRef } from '../user/users.ts'
import { cardOf } from './access.ts'
import { announceChange } from './changed.ts'
import { fileAnswer } from '../files/answers.ts'
import { settle } from './rules/changes.ts'
import { fieldsOf, findField, keepValue, keptValue, needField, projectFields } from './rules/fields.ts'
import { addValue, choicesIn, readValue, removeValue, type Writing } from './rules/fieldValues.ts'
import { cardRef, recordNaming } from './rules/journal.ts'
import { addedIn } from './rules/mentions.ts'
import { canRead, filterCards, valuesFor, valuesOf } from './rules/queries.ts'
import { readRemote } from './rules/remote.ts'
import { isLive, projectOf, sourceOf } from './rules/tree.ts'

/** Changes one field of a card, or of the card behind a mirror; answers its entry as it is now. */
function write(call: Call, change: (sent: unknown, writing: Writing) => unknown): FieldValue {
  const card = cardOf(call)
  const source = sourceOf(card)
  const field = needField(source, call.text('attr_id'))
  // The right is asked for in the source's project, even when the call names a mirror elsewhere.
  // It comes before `change` and `keepValue`, so a refused call leaves the value as it was.
  demand(call.user, projectOf(source), 'attribute', 'EDIT', field.id)

  // Has to be read before `keepValue`: the journal entry and the mentions below come from
  // comparing old and new.
  const held = keptValue(source, field)
  const value = change(call.value('value'), { card: source, field, user: call.user, held })
  keepValue(source, field, value)
  settle(card)

  const happening = {
    verb: 'UPDATE',
    message: '{actor} updated {object} on {target}',
    object: { type: 'Attribute', id: field.id, value: field.name },
    ...newItem(held, value, field.type),
    target: cardRef(source),
  }
  // Only `content` fields give text to compare. For other types, and for null, both sides are
  // empty, so no mention counts as added.
  const textIn = (held: unknown) => (field.type === 'content' && (held as string | null)) || ''
  recordNaming(call, source, happening, addedIn(textIn(value), textIn(held), projectOf(source)))
  announceChange(call, card, 'attributes', field.id)
  const entry = valuesOf(source).find(({ id }) => id === field.id)
  // A field without an entry among the card's values is still answered, with null as its value.
  return entry ?? { id: field.id, name: field.name, type: field.type, value: null }
}

/** Who was assigned, or which file came: the journal can be searched for that. */
function newItem(before: unknown, after: unknown, type: string) {
  if (type !== 'members' && type !== 'files') return {}
  // Finds the first addition only: from [3, 5] to [3, 5, 8, 9] it is 8. A removal or a cleared
  // field gives undefined, for which `get` finds no row, so the result is {} and the entry names
  // nobody.
  const added = ((after ?? []) as unknown[]).find((item) => !((before ?? []) as unknown[]).includes(item))
  const user = type === 'members' && db.users.get(added as number | undefined)
  if (user) return { sub_object: { type: 'User', id: user.id, value: userRef(user) } }
  const file = type === 'files' && db.files.get(added as number | undefined)
  return file ? { sub_object: { type: 'File', id: file.id, value: fileAnswer(file) } } : {}
}

route('cards.set_attribute', 'POST', (call) => write(call, readValue))
route('cards.append_attribute', 'POST', (call) => write(call, addValue))
route('cards.pop_attribute', 'POST', (call) => write(call, removeValue))
route('cards.clear_attribute', 'DELETE', (call) => write(call, () => null))

openRoute('cards.get_attribute_value', 'GET', (call) => {
  const asked = cardOf(call)
  if (!canRead(call.user, asked)) return null
  const card = sourceOf(asked)
  const field = needField(card, call.text('attr_id'))
  // Such a value is read through the field itself, so the card's kept values are not consulted.
  if (field.type === 'remote_value') return readRemote(field)
  return valuesFor(call.user)(card).find(({ id }) => id === field.id)?.value ?? null
})

/** What can be chosen as a value. */
route('cards.list_attribute_choices', 'GET', (call) => {
  const card = sourceOf(cardOf(call))
  const project = projectOf(card)
  const key = call.text('attr_id')
  // Automations and batches ask through a board, for fields that only its cards have.
  const field = findField([...fieldsOf(card), ...projectFields(project)], key) ?? needField(card, key)
  if (field.type !== 'card' && field.type !== 'relationships') return choicesIn(project, field)

  const query = (field.options?.search as string | undefined) ?? ''
  // Built once as a set, because the test below runs for every card there is.
  const projects = new Set(openProjects(call.user).map(({ id }) => id))
  const cards = db.cards.where(
    (other) =>
      isLive(other) &&
      !other.is_link &&
      other.parent_id !== null &&
      other !== card &&
      projects.has(other.project_id),
  )
  // The cut comes after the filter, so the 200 places go to cards that match the field's own
  // search.
  return filterCards(cards, query, call.user)
    .slice(0, 200)
    .map(({ id, title }) => [id, title])
})
