/*
 * Checks the layout functions on plain arrays of tab names: completing a saved layout with the
 * containers in use, taking a tab out, and moving or adding one. No card or service is needed, as
 * each result follows from the arguments alone.
 */
import { expect, it } from 'vitest'
import { completeLayout, moveTab, removeTab, type TabPlace } from './panelLayout'

const builtin = ['stream', 'children', 'logs']

it.each([
  ['nobody has arranged the tabs', undefined, [...builtin, 'Terms', 'Terms'], [[...builtin, 'Terms']]],
  [
    'fields have a new container',
    [['stream'], ['Terms']],
    ['Terms', 'Notes'],
    [['stream'], ['Terms', 'Notes']],
  ],
  ['a tab was saved twice', [['stream', 'Terms', 'stream']], ['Terms'], [['stream', 'Terms']]],
  ['there is nothing to show', undefined, [], []],
])('completes the layout when %s', (_, saved, containers, layout) => {
  expect(completeLayout(saved, containers)).toEqual(layout)
})

/**
 * The moveTab cases share this array. That works because moveTab filters each section into a new
 * array before it splices, so no case changes the input of the next.
 */
const layout = [['stream', 'children'], ['Terms'], ['Notes', 'logs']]

it('drops the section of a hidden tab, but still has a layout when the last tab is hidden', () => {
  expect(removeTab([['stream'], ['Terms']], 'stream')).toEqual([['Terms']])
  expect(removeTab([['stream']], 'stream')).toEqual([[]])
})

// A section number counts the sections before the move, since moveTab drops empty ones last. For
// 'Terms' to a new section 3, the emptied section 1 still counts, so the tab lands behind 'Notes'
// and 'logs'.
it.each<[string, TabPlace, string[][]]>([
  [
    'Terms',
    { section: 0 },
    [
      ['stream', 'children', 'Terms'],
      ['Notes', 'logs'],
    ],
  ],
  ['logs', { section: 2, before: 'Notes' }, [['stream', 'children'], ['Terms'], ['logs', 'Notes']]],
  ['stream', { section: 1, isNew: true }, [['children'], ['stream'], ['Terms'], ['Notes', 'logs']]],
  ['Terms', { section: 3, isNew: true }, [['stream', 'children'], ['Notes', 'logs'], ['Terms']]],
  [
    'Bills',
    { section: 1 },
    [
      ['stream', 'children'],
      ['Terms', 'Bills'],
      ['Notes', 'logs'],
    ],
  ],
])('puts %s to %o', (name, place, moved) => {
  expect(moveTab(layout, name, place)).toEqual(moved)
})
