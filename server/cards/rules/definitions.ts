/*
 * Creates, changes and removes field definitions and carries each change to what depends on it:
 * values held on cards, the hidden group type behind labels and multiple choices, and the
 * questions of request forms. The list of fields belongs to the caller and is altered in place;
 * `saveFields` compares it with a sent list and then calls the functions for single fields.
 * Creating and updating refuse a bad name or search before they write anything. The options of
 * formulas and card fields are judged afterwards, and the verdict is noted on the field instead of
 * refusing it.
 */
import type {
  Attribute,
  FieldTypeName,
  OwnerRef,
  RequestForm,
  RequestFormField,
} from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredProject, type StoredUser } from '../../db.ts'
import { askedField } from '../../projects/requestForms.ts'
import { push } from '../../push.ts'
import { badRequest } from '../../refusal.ts'
import { readFormula } from '../../vql/formula.ts'
import { QueryError } from '../../vql/reader.ts'
import { readMoment } from '../../vql/values.ts'
import { settleLabels } from './labels.ts'
import { filterCards, valuesOf } from './queries.ts'
import { isLive } from './tree.ts'

/** Who owns new fields, and where they are used. */
export interface FieldHome {
  owner: OwnerRef
  projects: StoredProject[]
  user: StoredUser
}

type Sent = Partial<Attribute> & { name?: unknown }

/**
 * Only these are taken over from what was sent, so an update cannot change the id, type, position
 * or group type of a field.
 */
const settings = ['name', 'description', 'default_value', 'is_pii', 'options', 'container'] as const

export function createField(sent: Sent, fields: Attribute[], home: FieldHome): Attribute {
  if (typeof sent.name !== 'string' || !sent.name.trim()) throw badRequest('A field needs a name')
  if (typeof sent.type !== 'string') throw badRequest('A field needs a type')
  demandSearch(sent.type, sent, home)
  // A multiple choice is no type of its own once stored: it becomes a `group_type` whose option
  // `one_group_per_card` is set.
  const isChoice = sent.type === 'group_type_multiple_choice'
  const type: FieldTypeName = isChoice ? 'group_type' : sent.type
  // The order of the spreads matters: what was sent overrides the blanks, and the lines below it
  // override what was sent. The position follows the highest so far: after 1 and 4 comes 5, and in
  // an empty list the first is 1.
  const field: Attribute = {
    description: null,
    default_value: null,
    container: null,
    is_pii: false,
    ...Object.fromEntries(
      settings.filter((name) => sent[name] !== undefined).map((name) => [name, sent[name]]),
    ),
    id: db.fieldIds.insert({}).id,
    name: sent.name.trim(),
    type,
    options: { ...sent.options, ...(isChoice ? { one_group_per_card: true } : {}) },
    position: Math.max(0, ...fields.map(({ position }) => position ?? 0)) + 1,
    ...(type === 'remote_value' ? { is_async: true } : {}),
  }
  // Has to come after the field has its id, which the hidden type keeps as `attribute_id`.
  if (type === 'group_type') field.group_type_id = hiddenType(field, home)
  fields.push(field)
  settleLabels()
  checkOptions(field, home)
  return field
}

/** Labels and multiple choices keep their items as the groups of a context that nobody sees. */
function hiddenType(field: Attribute, { owner, projects }: FieldHome): number {
  const type = db.groupTypes.insert({
    name: field.name,
    singular_name: field.name,
    plural_name: field.name,
    description: null,
    icon: null,
    scope: 'project',
    one_group_per_card: !!field.options?.one_group_per_card,
    auto_random_color: !!field.options?.auto_random_color,
    auto_assign_period: null,
    used_by: projects.map(({ id }) => id),
    is_project_specific: true,
    owner,
    attribute_id: field.id,
  })
  return type.id
}

export function updateField(field: Attribute, sent: Sent, home: FieldHome): void {
  if (sent.name !== undefined && (typeof sent.name !== 'string' || !sent.name.trim())) {
    throw badRequest('A field needs a name')
  }
  demandSearch(field.type, sent, home)
  // A shallow copy is enough: the loop below replaces `options` as a whole, so the former object
  // still holds the old query for the comparison further down.
  const former = { ...field }
  for (const name of settings) if (sent[name] !== undefined) Object.assign(field, { [name]: sent[name] })
  field.name = field.name.trim()
  // Held values carry the name of their field, and a card that changes project finds its new
  // fields by name and type. A stale name would break that match.
  for (const card of db.cards.all()) {
    for (const held of card.attributes) if (held.id === field.id) held.name = field.name
  }
  const type = db.groupTypes.get(field.group_type_id)
  if (type) {
    type.name = type.singular_name = type.plural_name = field.name
    type.one_group_per_card = !!field.options?.one_group_per_card
    type.auto_random_color = !!field.options?.auto_random_color
  }
  // Computing tells every project of the field, so a formula whose query stayed the same is left
  // alone.
  if (field.type !== 'formula' || field.options?.query !== former.options?.query) checkOptions(field, home)
  for (const { fields } of db.requestForms.all())
    for (const question of fields)
      if (question.attribute?.id === field.id) question.attribute = askedField(field)
}

/** Saves a whole list: known fields are updated, new ones made, and those that are missing removed. */
export function saveFields(held: Attribute[], sent: unknown[], home: FieldHome): Attribute[] {
  const saved = sent as Sent[]
  // `filter` gives a list of its own, so `removeField` can cut from `held` during the loop.
  for (const field of held.filter(({ id }) => !saved.some((other) => other.id === id)))
    removeField(field, held)
  // New fields are pushed onto this copy, which lets each take the next position while `held`
  // waits for its final order.
  const fields = [...held]
  const ordered = saved.map((each) => {
    const known = fields.find(({ id }) => id === each.id)
    if (!known) return createField(each, fields, home)
    updateField(known, each, home)
    return known
  })
  // Filled in place, so that whoever holds this array sees the result. The order is the one that
  // was sent.
  held.splice(0, held.length, ...ordered)
  // `createField` has called this already, but at that time its new field stood only in the copy.
  settleLabels()
  return held
}

/** A field goes with its values on all cards. */
export function removeField(field: Attribute, fields: Attribute[]): void {
  // The field must be the very object in the list: `indexOf` compares by identity, and for a
  // stranger its -1 would cut off the last field.
  fields.splice(fields.indexOf(field), 1)
  const choices = db.groupTypes.get(field.group_type_id)
  // Asked after the field has left its list, so the card that owned it does not count as a copy
  // that still uses the choices.
  const isOnCopy = ({ self_attributes }: StoredCard) =>
    !!self_attributes?.some(({ group_type_id }) => group_type_id === choices?.id)
  // Copies of a card share the choices of its own fields.
  const type = choices && !db.cards.first(isOnCopy) ? choices : undefined
  if (type) {
    db.groups.deleteWhere(({ type_id }) => type_id === type.id)
    db.groupTypes.delete(type.id)
  }
  for (const card of db.cards.all()) {
    if (card.attributes.some(({ id }) => id === field.id)) {
      card.attributes = card.attributes.filter(({ id }) => id !== field.id)
    }
    // Memberships go together with the deleted groups; otherwise cards would name groups that no
    // longer exist.
    if (type) card.groups = card.groups.filter(({ type_id }) => type_id !== type.id)
  }
  leaveForms([field])
}

/** Settings of a form that name one of its questions by its place. */
const places = [
  'anonymous_email_field_idx',
  'email_subject_field_idx',
  'email_body_field_idx',
  'email_attachments_field_idx',
] as const

/** What is answered to a question without its field would be lost. Some fields are gone from one project only. */
export function leaveForms(gone: Attribute[], project?: StoredProject): void {
  const isGone = ({ attribute }: RequestFormField) => gone.some(({ id }) => id === attribute?.id)
  const isConcerned = ({ project_id }: RequestForm) => !project || project_id === project.id
  for (const form of db.requestForms.where((one) => isConcerned(one) && one.fields.some(isGone))) {
    const kept = form.fields.filter((field) => !isGone(field))
    // Places are worked out against the old list, so this must run before `form.fields` is
    // replaced. If the second of three questions goes, place 2 becomes 1, and a setting that named
    // the second becomes null. A setting that was null looks up -1, finds nothing and stays null.
    for (const name of places) {
      const place = kept.indexOf(form.fields[form[name] ?? -1])
      form[name] = place < 0 ? null : place
    }
    form.fields = kept
  }
}

/** Everybody's choices come from it. Reading refuses one that makes no sense. */
function demandSearch(type: string, { options }: Sent, { user }: FieldHome): void {
  // The list of cards is empty because only the reading of the search matters here; the result is
  // thrown away.
  const search = type === 'relationships' && options?.search
  if (typeof search === 'string') filterCards([], search, user)
}

function checkOptions(field: Attribute, home: FieldHome): void {
  if (field.type === 'formula') return computeEverywhere(field, home)
  if (field.type !== 'card') return
  const search = field.options?.search
  // A search that cannot be read only marks the field as invalid. An empty one is marked so too,
  // even though it reads without error.
  try {
    filterCards([], typeof search === 'string' ? search : '', home.user)
    field.valid_options = typeof search === 'string' && search.trim() !== ''
  } catch {
    field.valid_options = false
  }
}

/** Notes on a formula whether it can be read, and what its results are. */
export function judgeFormula(field: Attribute, projects: readonly StoredProject[]): void {
  const query = (field.options?.query as string | undefined) ?? ''
  let error: string | false = false
  try {
    readFormula(query, { me: null, now: new Date() })
  } catch (reason) {
    // Only errors in the query are a verdict on the formula; anything else is a failure of the
    // program and goes up.
    if (!(reason instanceof QueryError)) throw reason
    error = reason.message
  }
  const ids = projects.map(({ id }) => id)
  // The type of the results is judged by a sample, the first 100 live cards. One value that reads
  // as a moment is enough for the hint `date`.
  const results = db.cards
    .where((card) => isLive(card) && ids.includes(card.project_id))
    .slice(0, 100)
    .map((card) => valuesOf(card).find(({ id }) => id === field.id)?.value)
  const hint = results.some(readMoment) ? 'date' : null
  field.options = { ...field.options, computing: false, type_hint: hint, parse_error: error }
}

/** A new formula is computed for all cards; everybody sees it begin and end, the writer too. */
function computeEverywhere(field: Attribute, { projects }: FieldHome): void {
  const tell = (event: string, data: unknown) => {
    for (const project of projects) push.toRoom(project, `project_formula_${event}`, data)
  }
  // Judged at once, so the caller already has the hint and the error in the options; only the
  // messages about the end wait.
  judgeFormula(field, projects)
  const { type_hint, parse_error } = field.options ?? {}
  tell('compute_start', [field.id, type_hint])
  // `unref` keeps this timer from holding the process open.
  setTimeout(() => {
    if (parse_error) tell('compute_error', [field.id, parse_error])
    tell('compute_end', [field.id])
    tell('recomputed', null)
  }, 300).unref()
}
