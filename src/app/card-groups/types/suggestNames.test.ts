/*
 * Checks the singular and plural suggested for a group type's name, in lower case, and that only
 * the requested ones are returned.
 */
import { expect, it } from 'vitest'
import { suggestNames } from './suggestNames'

// `ies` alone loses just its `s`, unlike `Stories`, which ends in `y`.
it.each([
  ['Stories', 'story', 'stories'],
  ['Tasks', 'task', 'tasks'],
  ['Sprint', 'sprint', 'sprints'],
  ['ies', 'ie', 'ies'],
  ['', '', ''],
])('suggests for %s', (name, singular_name, plural_name) => {
  expect(suggestNames(name, { singular_name: true, plural_name: true })).toEqual({
    singular_name,
    plural_name,
  })
})

it('leaves alone what the user has typed', () => {
  expect(suggestNames('Phase', { singular_name: false, plural_name: true })).toEqual({
    plural_name: 'phases',
  })
})
