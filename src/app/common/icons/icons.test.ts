/*
 * Checks the order of `iconClass`'s rules, from aliases through font prefixes to the Font Awesome
 * fallback, and that each name of the picker list has an alias.
 */
import { expect, it } from 'vitest'
import { availableIconAliases, availableIcons, iconClass } from './icons'

it.each([
  ['wrench', 'bi-wrench'],
  ['times', 'fa fa-times'],
  ['download', 'fa fa-download'],
  ['bi-card-image', 'bi-card-image'],
  ['mvfi-kanban', 'mvfi mvfi-kanban'],
  ['FA-user', 'fa fa-FA-user'],
  ['constructor', 'fa fa-constructor'],
  [null, ''],
])('draws %s as "%s"', (icon, classes) => {
  expect(iconClass(icon)).toBe(classes)
})

it('knows every icon that is offered', () => {
  expect(availableIcons.filter((icon) => !(icon in availableIconAliases))).toEqual([])
})
