/*
 * Checks how the context orders overlapping calls of `setView`, with a generator of choices whose
 * promises the test settles by hand.
 */
import { expect, test } from 'vitest'
import { replaceService } from '@/app/registry'
import { ReportWidgetContext } from './ReportWidgetContext'

test('the newest view wins, and one whose choices cannot be had leaves the last in place', async () => {
  const answers = new Map<unknown, { resolve: (choices: unknown) => void; reject: () => void }>()
  const generateFromFilter = (filter: string) =>
    new Promise((resolve, reject) => answers.set(filter, { resolve, reject }))
  replaceService('cardsViewGroupByListGenerator', { generateFromFilter } as never)
  replaceService('cardsViewsViewUtils', { getCleanGroupBySpecsFromView: () => [] })
  replaceService('cardStore', { scoped: () => ({}) } as never)
  const context = new ReportWidgetContext()
  // Gives the context a card store; without one, fetching the groups would wait for ever.
  context.setCards([])
  const show = (filter: string) => context.setView(context.viewOf({ options: { filter } }))

  // Both requests are under way before either is answered. The newer is answered first, so the
  // older comes back late and has to be dropped.
  const [older, newer] = [show('old'), show('new')]
  answers.get('new')!.resolve(['of new'])
  await newer
  answers.get('old')!.resolve(['of old'])
  await older
  const broken = show('broken')
  answers.get('broken')!.reject()
  await expect(broken).rejects.toBeUndefined()

  expect(context).toMatchObject({ activeView: { filter: 'new' }, groupByChoices: ['of new'] })
})
