/*
 * Checks that what a plug-in adds to the card, group and filter menus shows up there and does its
 * work when used. Each item pushes a value to `done`, so one list proves which subject or query
 * reached it.
 */
import { expect, it } from 'vitest'
import { labelsOf, openMenus, row, use } from '@/app/card-groups/menus/testMenus'

it('a plug-in adds to the menus of cards, groups and filters', async () => {
  const { services, project, board, group, cardIn } = await openMenus()
  await import('@/app/cardModules')
  const { MorvanePlugin } = await import('./plugin')
  services.currentUser.isAuthenticated = () => true
  const done: string[] = []
  new MorvanePlugin('maps')
    .cardMenuItem('Locate', (card) => done.push(card.title))
    .modalAttribute()
    .cardGroupMenuItem('Route', {
      // Holds for the group "Done" but not for "To do", whose menu must therefore lack the item.
      enabled: ({ title }) => title === 'Done',
      execute: ({ title }) => done.push(title),
    })
    .cardFilterShortcut('near', () => ({ title: 'Nearby', query: '{Distance} < 5' }))

  const card = cardIn('Done')
  const groupItems = (title: string) =>
    services.groupActionsMenuFactory.getActionItems(group(title), { parent: board })
  const filters = services.cardFilterMenuFactory.getItems(project, board, (term) => done.push(term))
  use(row(services.cardActionsMenuFactory.getItems(card), 'Locate'))
  use(row(groupItems('Done'), 'Route'))
  use(row(filters, 'Nearby'))
  expect(done).toEqual([card.title, 'Done', '{Distance} < 5'])
  expect(labelsOf(groupItems('To do'))).not.toContain('Route')
})
