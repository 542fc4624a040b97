import type { AttributeGroup } from '@/app/attributes/AttributeGroup'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { FieldValue, Request, RequestForm, RequestFormField } from '@/services/records'

/** What was filled in, as the server takes it: by the id of the form's field. */
export type Answers = Record<string, unknown>

const isBlank = (value: unknown): boolean =>
  value == null || (typeof value === 'string' && !value.trim()) || (Array.isArray(value) && !value.length)

/** The required fields without an answer. 0 and "no" are answers, and an untouched Yes/No field says no. */
export const missingFields = (
  { fields }: Pick<RequestForm, 'fields'>,
  answers: Answers,
): RequestFormField[] =>
  fields.filter(
    ({ id, required, attribute }) =>
      required &&
      isBlank(answers[id!]) &&
      !(attribute && services.attributeTypes.get(attribute.type)?.defaultValueIsUngrouped),
  )

/** The values of a request's card, under the ids of the fields of its form. */
export function valuesOf({ form, title, attributes, groups }: Request): FieldOwner {
  const entries = form.fields.flatMap(({ id, type, label = '', attribute }): FieldValue[] => {
    const named = { id: id!, name: label }
    if (type === 'title') return [{ ...named, type: 'text', value: title }]
    if (type !== 'attribute' || !attribute) return []
    if (attribute.type === 'group_type') {
      const value = groups.filter(({ type_id }) => type_id === attribute.group_type_id)
      return [{ ...named, type: 'group_type', value }]
    }
    const entry = attributes.find((held) => held.id === attribute.id)
    return entry ? [{ ...entry, ...named }] : []
  })
  const values = { attributes: entries, groups }
  return values
}

export function answersIn(fields: AttributeGroup, values: FieldOwner): Answers {
  const all = fields.formatObjToServer(values)
  return Object.fromEntries(fields.filter(({ id }) => id && id in all).map(({ id }) => [id, all[id]]))
}

/** Reads the picked files, then sends. A file that cannot be read counts as a refusal. */
export async function withFilesRead<Result>(answers: Answers, send: () => Promise<Result>): Promise<Result> {
  try {
    await services.FileBase64Converter.convertMany(answers)
  } catch (error) {
    reportRefusal()
    throw error
  }
  return send()
}

export function reportRefusal(failure?: ApiFailure): void {
  if (failure?.isUnsent) services.tarselServiceFactory.reportFailure(failure)
  else void services.swalService.error(_(failure?.data?.error || 'An error occured'))
}
