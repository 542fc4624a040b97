import { expect, test } from 'vitest'
import type { Role } from '@/services/records'
import { mergeRole } from './mergeRole'

/** "Name card:EDIT,DELETE card@1:" says of workspace 1 that there the role may do nothing with cards. */
function role(text: string): Role {
  const [name, ...records] = text.split(' ')
  const permissions = records.map((record) => {
    const [subject, actions] = record.split(':')
    const [object_type, project] = subject.split('@')
    const project_id = project ? Number(project) : null
    return { object_type, project_id, object_id: null, actions: actions.split(',').filter(Boolean) }
  })
  return { name, permissions } as Role
}

const said = ({ name, permissions }: Role) =>
  [
    name,
    ...permissions
      .map(
        ({ object_type, project_id, actions }) => `${object_type}@${project_id}:${actions.toSorted().join()}`,
      )
      .toSorted(),
  ].join(' ')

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
])('a role is saved after a colleague %s', (_case, before, edited, stored, saved) => {
  const versions = { original: role(`A ${before}`.trim()), edited: role(edited), stored: role(stored) }
  expect(said(mergeRole(versions))).toBe(said(role(saved)))
})
