/*
 * Runs carryOverOldKeys on one group and checks that a setting held under its id is copied to the
 * key with its title, while the old keys stay.
 */
import { expect, test } from 'vitest'
import { makeGroup } from '@/app/card/store/fixtures'
import type { ViewModeOptions } from '@/app/project/board/boardScope'
import { mirrored } from '@/app/project/board/ObservablePlainObject'
import { replaceService } from '@/app/registry'
import { carryOverOldKeys } from './carryOverOldKeys'

test('what an older view holds under the id of a group counts, unless something else was chosen since', () => {
  // The false under Done is a choice, not undefined, so the true under 7 must not replace it.
  const stored = { groups_7_stats: true, groups_7_collapsed: true, groups_Done_collapsed: false }
  const options = mirrored<ViewModeOptions>({ ...stored })
  replaceService('boardContext', { getViewModeOptions: () => options, withoutDraft: (change) => change() })
  carryOverOldKeys('groups', [makeGroup(7, { title: 'Done' })])
  expect(options.data).toEqual({ ...stored, groups_Done_stats: true })
})
