/*
 * Checks both field menus through the real services, with the permission service replaced where
 * rights matter. The menus are plain nested data, so the tests flatten them to text or call their
 * actions directly, without drawing anything. The imports without names are there for their side
 * effects.
 */
import { expect, it, vi } from 'vitest'
import '@/app/common'
import type { MenuItemSpec } from '@/app/common/menu'
import { replaceService, services } from '@/app/registry'
import type { Attribute, Project } from '@/services/records'
import '..'
import { AttributeGroup } from '../AttributeGroup'

const below = (item?: MenuItemSpec) => item?.submenu as MenuItemSpec[] | undefined
/**
 * Writes submenus in brackets after their label, at any depth, and separators as "--", so one
 * string pins both the order and the nesting.
 */
const outline = (items: MenuItemSpec[]): string =>
  items.map((item) => (below(item) ? `${item.label} (${outline(below(item)!)})` : item.label)).join(', ')
const press = (item: MenuItemSpec) => (item.action as () => void)()

it.each([
  [
    undefined,
    'Date, Files, Labels, Members, Multiple choice, Number, Rich text content, Text, Time, Yes/No value, ' +
      'Relationships (Card relationships, Multiple choice from global search query), --, ' +
      'More types (Email, Encrypted text field, Formula, Indicators, Like/dislike button, Link, Location, Phone, ' +
      'Size, Skype username, External data source (Multiple choice from external data source, ' +
      'Remote Action Button, Value from external source), --, Empty space, Header, Separator)',
  ],
  [
    'logs' as const,
    'Date, Members, Number, Rich text content, Text, Time, Yes/No value, --, ' +
      'More types (Email, Link, Location, Phone, Size, Skype username, --, Empty space, Header, Separator)',
  ],
])('offers the types of new fields for %s', (context, expected) => {
  // For logs the categories with submenus are missing altogether, since none of their types is
  // left, while the plain category keeps its separator.
  expect(outline(services.addAttributeMenuFactory.getItems(context, () => {}))).toBe(expected)
})

it('has one choice of "only this type" on both levels', () => {
  const create = vi.fn()
  const items = services.addAttributeMenuFactory.getItems('card', create, true)
  press(items[0])
  // The last item of the first level is the checkbox, so "More types" is the one before it, and
  // its own last item is the second checkbox.
  below(items.at(-2))!.at(-1)!.toggle!(false, items[0], undefined)
  press(items[0])
  expect(create.mock.calls.map(([, onlyModel]) => onlyModel as boolean)).toEqual([true, false])
  // The checkbox on the first level was not touched, yet it reads the variable that the other one
  // changed.
  expect((items.at(-1)!.value as () => boolean)()).toBe(false)
})

it('lists by name the fields that can be edited, and clears them', () => {
  // Refuses only the field "Salary". "Line" is missing from the result for another reason: its
  // type is decorative.
  replaceService('rolePermissions', { isAllowedInProject: (_project, _type, _action, id) => id !== 4 })
  const fields = [
    { id: 1, name: 'Weight', type: 'number' },
    { id: 2, name: 'Line', type: 'separator' },
    { id: 3, name: 'Note', type: 'text' },
    { id: 4, name: 'Salary', type: 'number' },
    { id: 5, name: 'Total', type: 'formula' },
    { id: 6, name: 'Votes', type: 'likes' },
  ] as Attribute[]
  const attributeGroup = Object.assign(new AttributeGroup(fields), { needsEditRight: true })
  const options = { project: {} as Project, attributeGroup, obj: { attributes: [] } }
  const { attributeGroupMenuFactory: factory } = services
  const items = factory.getItems(options)
  expect(items.map(({ label }) => label)).toEqual(['Note', 'Total', 'Votes', 'Weight'])
  expect(below(items[1]), 'what the server computes cannot be cleared').toHaveLength(1)
  expect(below(items[2]), "nobody clears other people's votes").toHaveLength(1)
  // Without a project no edit right can be established, and this set needs one.
  expect(factory.getItems({ ...options, project: null })).toEqual([])

  attributeGroup.setObjAttribute(options.obj, fields[0], 3)
  // "Weight" is fourth by name, and "Clear" is the last item of its submenu. Clearing removes the
  // whole entry rather than emptying its value.
  press(below(items[3])!.at(-1)!)
  expect(options.obj.attributes).toEqual([])
  // With `noClear` the editor stands alone, without separator or "Clear".
  expect(below(factory.getItem(fields[0], { ...options, noClear: true, resetAfterAction: true }))).toEqual([
    expect.objectContaining({ params: { data: expect.any(Function) as unknown }, resetAfterAction: true }),
  ])
})
