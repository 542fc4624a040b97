import { services } from '@/app/registry'
import type { Attribute, CardLog, ProjectLogType, UserRef } from '@/services/records'

const sumOf = ({ type }: Attribute) => services.attributeTypes.get(type)?.aggregates?.sum

/** A table with a column for each field that can be summed up, and a row for each of the users who has logged there. */
export function logSums(logs: CardLog[], allTypes: ProjectLogType[], users: UserRef[]) {
  const types = allTypes
    .map(({ id, name, attributes }) => ({ id, name, fields: attributes.filter(sumOf) }))
    .filter(({ fields }) => fields.length)

  const sums = (some: CardLog[]) =>
    types.flatMap(({ id, fields }) =>
      fields.map((field) => {
        const values = some
          .filter(({ type_id }) => type_id === id)
          .map(({ attributes }) => attributes.find((entry) => entry.id === field.id)?.value ?? '')
        return sumOf(field)!(values.filter((value) => value !== ''))
      }),
    )

  const counted = logs.filter(({ type_id }) => types.some(({ id }) => id === type_id))
  const rows = users.flatMap((user) => {
    const own = counted.filter((log) => log.user?.id === user.id)
    return own.length ? { user, cells: sums(own) } : []
  })
  const isEmpty = !logs.some(({ type_id }) => allTypes.some(({ id }) => id === type_id))
  return { types, rows, totals: sums(counted), isEmpty }
}
