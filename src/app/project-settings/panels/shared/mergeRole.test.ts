import { expect, test } from 'vitest'
import type { Role } from '@/services/records'
import { mergeRole } from './mergeRole'

/** "Name card:EDIT,DELETE request:CREATE" */
function role(text: string): Role {
  const [name, ...records] = text.split(' ')
  const permissions = records
    .map((record) => record.split(':'))
    .map(([object_type, actions]) => ({ object_type, actions: actions.split(',') }))
  return { name, permissions } as Role
}

test.each([
  ['renamed it', 'A card:EDIT,CREATE', 'B card:EDIT', 'B card:EDIT,CREATE'],
  ['granted something else', 'C card:EDIT', 'A card:EDIT request:CREATE', 'C card:EDIT request:CREATE'],
  ['granted more on the same thing', 'A card:CREATE', 'A card:EDIT,DELETE', 'A card:CREATE,DELETE'],
  ['withdrew a right on the same thing', 'A card:EDIT,CREATE', 'A card:DELETE', 'A card:CREATE,DELETE'],
])('a role is saved after a colleague %s', (_case, edited, stored, saved) => {
  const versions = { original: role('A card:EDIT'), edited: role(edited), stored: role(stored) }
  expect(mergeRole(versions)).toEqual(role(saved))
})
