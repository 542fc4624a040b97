/*
 * Turns a stored form into a draft for the editor, merges that draft with a newer stored form and
 * reduces it to what is sent. Settings such as `email_body_field_idx` hold positions in `fields`,
 * so a change to the list has to carry them along: `setFields` does this while editing,
 * `formToSave` when it leaves fields out. `mergeDrafts` can't compare positions across versions,
 * so it turns them into fields first and looks those up in the merged list.
 */
import { mergeEdits, recognizeSaved, type Versions } from '@/app/common/panels/mergeEdits'
import { holds as hasSettings } from '@/app/common/records/write'
import type { RequestFormField } from '@/services/records'
import type { FormToSave } from '../requestFormActions'

/** A form in the editor. */
export type FormDraft = FormToSave & Required<Pick<FormToSave, 'fields' | 'tracking_group_ids'>>

/**
 * A type that isn't listed here counts as captured, so `sentField` drops its label and
 * `formToSave` leaves it out without an attribute.
 */
export const isDynamic = ({ type }: RequestFormField): boolean =>
  !['title', 'attribute', 'header', 'text'].includes(type)

const holds = ({ type, attribute }: RequestFormField, ...types: string[]) =>
  type === 'attribute' && !!attribute && types.includes(attribute.type)
const takesText = (field: RequestFormField) => field.type === 'title' || holds(field, 'text', 'content')

/** The settings that name a field by its position, and the fields that each can name. */
const references = {
  anonymous_email_field_idx: (field: RequestFormField) => field.type === 'title' || holds(field, 'email'),
  email_subject_field_idx: takesText,
  email_body_field_idx: takesText,
  email_attachments_field_idx: (field: RequestFormField) => holds(field, 'files'),
}
export type FieldReference = keyof typeof references

export const choicesFor = ({ fields }: FormDraft, reference: FieldReference) =>
  fields.flatMap((field, idx) => (references[reference](field) ? { idx, label: field.label } : []))

/** Each position goes with its field; one whose field is gone names none. */
function renumber(form: FormDraft, fields: RequestFormField[]): void {
  for (const reference of Object.keys(references) as FieldReference[]) {
    // Found by identity, so `fields` must hold the objects of `form.fields`, not copies. In [a, b,
    // c] a setting of 2 means c: with c moved to the front it becomes 0, with c removed null. An
    // unset one reads position -1, which holds nothing.
    const index = fields.indexOf(form.fields[form[reference] ?? -1])
    form[reference] = index < 0 ? null : index
  }
  // Replaced last, because the loop still looks up old positions in the old list.
  form.fields = fields
}

/** Every addition, removal and move goes through here. */
export function setFields(form: FormDraft, fields: RequestFormField[]): void {
  renumber(form, fields)
  const first = (reference: FieldReference) => choicesFor(form, reference).at(0)?.idx ?? null
  // A subject is proposed only while no body is chosen. `??=` keeps a choice of position 0.
  if (form.email_body_field_idx === null) form.email_subject_field_idx ??= first('email_subject_field_idx')
  form.email_attachments_field_idx ??= first('email_attachments_field_idx')
}

export function draftOf(form: FormToSave): FormDraft {
  const { fields = [], tracking_groups = [], ...settings } = structuredClone(form)
  // The nulls stand in for absent keys: `mergeDrafts` would take a key that is missing in one
  // draft and null in the other for a change.
  const draft: FormDraft = {
    add_card_to_group_id: null,
    add_to_parent_id: null,
    card_model_id: null,
    tracking_group_type_id: null,
    ...settings,
    fields: fields.map((field) =>
      isDynamic(field) ? { ...field, attribute_id: field.attribute?.id ?? null } : field,
    ),
    tracking_group_ids: tracking_groups.map(({ id }) => id),
  }
  // Moves nothing, but turns missing or outdated positions into null and fills in the defaults.
  setFields(draft, draft.fields)
  return draft
}

/**
 * New fields have no id yet, so two of them are the same only as one object.
 */
const isSameField = (a: RequestFormField, b: RequestFormField) =>
  a === b || (a.id !== undefined && a.id === b.id)

function sentField({ attribute, ...field }: RequestFormField): RequestFormField {
  if (isDynamic(field)) return { id: field.id, type: field.type, attribute_id: field.attribute_id }
  return attribute ? { ...field, attribute_id: attribute.id } : field
}

const isSaved = (stored: RequestFormField, field: RequestFormField) =>
  hasSettings(sentField(stored), sentField(field))

const fieldsOf = ({ original, edited, stored }: Versions<FormDraft>): Versions<RequestFormField[]> => ({
  original: original.fields,
  edited: edited.fields,
  stored: stored.fields,
})

/** The stored form with what the user changed in it. Some of that may have been saved by those `tried` before. */
export function mergeDrafts(versions: Versions<FormDraft>, tried: readonly FormDraft[] = []): FormDraft {
  const formerly = tried.flatMap(({ fields }) => fields)
  const known = recognizeSaved(fieldsOf(versions), formerly, isSaved)
  const original = { ...versions.original, fields: known.original }
  const edited = { ...versions.edited, fields: known.edited }
  const { stored } = versions
  // Compared as text because the drafts hold separate copies. Order counts: [1, 2] and [2, 1]
  // differ.
  const differs = (key: keyof FormDraft) => JSON.stringify(edited[key]) !== JSON.stringify(original[key])
  const changed = (Object.keys(edited) as (keyof FormDraft)[]).filter(differs)
  // Steps are of no use without the context that they belong to.
  if (changed.includes('tracking_group_ids')) changed.push('tracking_group_type_id')
  const merged: FormDraft = { ...stored, ...Object.fromEntries(changed.map((key) => [key, edited[key]])) }

  // The spread above took the user's whole list, without what was stored meanwhile, so the three
  // lists are merged instead.
  if (changed.includes('fields')) {
    merged.fields = mergeEdits(fieldsOf({ original, edited, stored }), isSameField)
  }
  for (const reference of Object.keys(references) as FieldReference[]) {
    const [before, mine, theirs] = [original, edited, stored].map(
      (form): RequestFormField | undefined => form.fields[form[reference] ?? -1],
    )
    // If the original and the edited draft both name b while the stored form names c, c wins.
    // Unset in both is untouched as well.
    const isUntouched = before && mine ? isSameField(before, mine) : before === mine
    const chosen = isUntouched ? theirs : mine
    const index = merged.fields.findIndex((field) => chosen && isSameField(field, chosen))
    merged[reference] = index < 0 ? null : index
  }
  return merged
}

/** The form as the server takes it. A captured value that goes nowhere is left out. */
export function formToSave(draft: FormDraft): FormToSave {
  const form = { ...draft }
  const kept = form.fields.filter((field) => !isDynamic(field) || field.attribute_id)
  // Comes before `sentField` makes new objects, which `renumber` wouldn't find. If an empty
  // captured field at 1 is left out, a setting of 2 becomes 1; the draft keeps its 2, as `form` is
  // a copy.
  renumber(form, kept)
  return { ...form, fields: kept.map(sentField) }
}
