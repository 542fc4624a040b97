import { written } from '@/app/common/text/writeNumber'
import { services } from '@/app/registry'
import type { Attribute, CardLog } from '@/services/records'

/** How the values of a field are added up, if they can be. */
export const sumOf = ({ type }: Attribute) => services.attributeTypes.get(type)?.aggregates?.sum

/** What these entries hold in a field, together. Empty for a field that cannot be summed. */
export function getSum(logs: readonly CardLog[], field: Attribute): string {
  const values = logs.map(({ attributes }) => attributes.find(({ id }) => id === field.id)?.value ?? '')
  const sum = sumOf(field)?.(values.filter((value) => value !== '')) as string | number | undefined
  return String(written(sum ?? ''))
}
