import { getSum, sumOf } from '@/app/attributes/sums'
import type { CardLog, ProjectLogType, UserRef } from '@/services/records'

/** A table with a column for each field that can be summed up, and a row for each of the users who has logged there. */
export function logSums(logs: CardLog[], allTypes: ProjectLogType[], users: UserRef[]) {
  const types = allTypes
    .map(({ id, name, attributes }) => ({ id, name, fields: attributes.filter(sumOf) }))
    .filter(({ fields }) => fields.length)

  const sums = (some: CardLog[]) =>
    types.flatMap(({ id, fields }) => {
      const ofType = some.filter(({ type_id }) => type_id === id)
      return fields.map((field) => getSum(ofType, field))
    })

  const counted = logs.filter(({ type_id }) => types.some(({ id }) => id === type_id))
  const rows = users.flatMap((user) => {
    const own = counted.filter((log) => log.user?.id === user.id)
    return own.length ? { user, cells: sums(own) } : []
  })
  const isEmpty = !logs.some(({ type_id }) => allTypes.some(({ id }) => id === type_id))
  return { types, rows, totals: sums(counted), isEmpty }
}
