/*
 * Tests the three-way merge of a role: as it was when editing began, as the user left it and as a
 * colleague has stored it since. Roles are written as short texts that a helper parses. Result and
 * expectation are both sorted before the comparison, so the order of permissions and actions is
 * irrelevant.
 */
import { expect, test } from 'vitest'
import type { Role } from '@/services/records'
import { mergeRole } from './mergeRole'

/** "Name card:EDIT,DELETE card@1: card@1/7:EDIT": nothing with the cards of workspace 1, except for one. */
function role(text: string): Role {
  const [name, ...records] = text.split(' ')
  const permissions = records.map((record) => {
    const [subject, actions] = record.split(':')
    const [object_type, place = ''] = subject.split('@')
    // For card@1/7 this gives 1 and 7. A bare card has an empty place, whose Number is 0, so the
    // project becomes null.
    const [project_id, object_id] = place.split('/').map((id) => Number(id) || null)
    // An empty text, as in card@1:, splits into one empty string; the filter leaves an empty list,
    // a rule that grants nothing.
    return { object_type, project_id, object_id, actions: actions.split(',').filter(Boolean) }
  })
  return { name, permissions } as Role
}

const said = ({ name, permissions }: Role) => [
  name,
  ...permissions.map(({ actions, ...subject }) => JSON.stringify([subject, actions.toSorted()])).toSorted(),
]

// The columns after the case are the rights before, then the edited, the stored and the expected
// role.
test.each([
  ['renamed it', 'card:EDIT', 'A card:EDIT,CREATE', 'B card:EDIT', 'B card:EDIT,CREATE'],
  [
    'granted something else',
    'card:EDIT',
    'C card:EDIT',
    'A card:EDIT request:CREATE',
    'C card:EDIT request:CREATE',
  ],
  ['granted more of the kind', 'card:EDIT', 'A card:CREATE', 'A card:EDIT,DELETE', 'A card:CREATE,DELETE'],
  [
    'withdrew a right of the kind',
    'card:EDIT',
    'A card:EDIT,CREATE',
    'A card:DELETE',
    'A card:CREATE,DELETE',
  ],
  ['granted the first of the kind', '', 'A card:CREATE', 'A card:DELETE', 'A card:CREATE,DELETE'],
  [
    'withdrew another right in the workspace',
    'card:EDIT,MOVE',
    'A card:EDIT,MOVE card@1:EDIT,MOVE,CREATE',
    'A card:EDIT,MOVE card@1:MOVE',
    'A card:EDIT,MOVE card@1:MOVE,CREATE',
  ],
  [
    'withdrew a right from the role itself',
    'card:EDIT,MOVE',
    'A card:EDIT,MOVE card@1:EDIT,MOVE,CREATE',
    'A card:MOVE',
    'A card:MOVE card@1:MOVE,CREATE',
  ],
  [
    'withdrew another right where the workspace falls in line again',
    'card:EDIT card@1:EDIT,CREATE',
    'A card:EDIT',
    'A card:EDIT card@1:CREATE',
    'A card:EDIT card@1:',
  ],
  [
    'changed a rule that the user has reset',
    'card:EDIT card@1/7:DELETE card@1/8:DELETE',
    'A card:EDIT card@1/8:DELETE',
    'A card:EDIT card@1/7:MOVE card@1/8:MOVE',
    'A card:EDIT card@1/8:MOVE',
  ],
])('a role is saved after a colleague %s', (_case, before, edited, stored, saved) => {
  // With no rights before, the untrimmed text would end in a space and yield an empty record
  // without actions to split.
  const versions = { original: role(`A ${before}`.trim()), edited: role(edited), stored: role(stored) }
  expect(said(mergeRole(versions))).toEqual(said(role(saved)))
})
