import { ApiFailure, type ApiValue } from './apiTypes'

export type Values = Record<string, ApiValue>

const placeholder = /:(\w+)/g

export const placeholders = (path: string): string[] =>
  [...path.matchAll(placeholder)].map(([, name]) => name!)

/**
 * The path with its values. A value that would lead to another address (none, or a dot segment) makes a
 * request for something that does not exist.
 */
export const fillPath = (path: string, values: Values): string =>
  path.replace(placeholder, (_, name: string) => {
    const value = String((values[name] as string | number | undefined) ?? '')
    if (['', '.', '..'].includes(value)) throw new ApiFailure(404, { error: `${path} needs a ${name}` })
    return encodeURIComponent(value)
  })

const asText = (value: ApiValue) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

const given = (values: Values) =>
  Object.entries(values).filter(([, value]) => value !== undefined && value !== null)

export function toQuery(values: Values): string {
  const query = String(new URLSearchParams(given(values).map(([name, value]) => [name, asText(value)])))
  return query && `?${query}`
}

/** The value with other texts, also within it: the options of a chart hold queries. */
export const withTexts = (value: ApiValue, change: (text: string) => string): ApiValue =>
  value &&
  (JSON.parse(JSON.stringify(value), (_key, part: unknown) =>
    typeof part === 'string' ? change(part) : part,
  ) as ApiValue)

const isFile = (value: unknown) => value instanceof Blob || (Array.isArray(value) && value.some(isFile))

/** JSON, or a form when there are files; nothing when there is nothing to say. */
export function toBody(values: Values): string | FormData | undefined {
  if (!Object.values(values).some(isFile)) {
    const json = JSON.stringify(values)
    return json === '{}' ? undefined : json
  }
  const form = new FormData()
  for (const [name, value] of given(values)) {
    // Lists repeat their field; the server does not know indexed names.
    for (const item of Array.isArray(value) ? (value as ApiValue[]) : [value]) {
      form.append(name, item instanceof Blob ? item : asText(item))
    }
  }
  return form
}
