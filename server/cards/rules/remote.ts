import { setTimeout as wait } from 'node:timers/promises'
import type { Attribute } from '../../../src/services/records.ts'

/**
 * What outside sources would say, by the last part of their address. The server itself never opens an address that
 * somebody wrote into a field.
 */
const answers: Record<string, unknown> = {
  list: ['Rotterdam', 'Antwerp', 'Hamburg'],
  dictionary: { 'In stock': 128, 'On order': 40, Warehouse: 'Rotterdam' },
  scalar: 42,
  slow: 'Here at last',
}

export const remoteChoices: [string, string][] = [
  ['nl', 'Netherlands'],
  ['be', 'Belgium'],
  ['de', 'Germany'],
]

const sourceOf = ({ options }: Attribute): string =>
  String((options?.url as string | undefined) ?? '')
    .split('/')
    .at(-1)!

export function remoteAnswer(field: Attribute): { status: string; data: unknown } {
  const source = sourceOf(field)
  return Object.hasOwn(answers, source)
    ? { status: 'success', data: answers[source] }
    : { status: 'error', data: 'The source does not answer' }
}

export async function readRemote(field: Attribute): Promise<{ status: string; data: unknown }> {
  if (sourceOf(field) === 'slow') await wait(3000)
  return remoteAnswer(field)
}
