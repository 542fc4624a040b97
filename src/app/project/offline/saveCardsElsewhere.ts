import { withoutProject } from '@/app/card/store/cardStoreLoader'
import { appEvents } from '@/app/common/appEvents'
import type { Services } from '@/app/registry'
import type { Card } from '@/services/records'
import { silently } from '@/store'

/** What the user changes in a workspace that is not open, or no longer, goes into its saved copy as well. */
export function saveCardsElsewhere({ boardContext, cardStore, cardWriter }: Services): void {
  /** The workspaces of the cards that are being written. */
  const homes = new WeakMap<Card, number>()

  function amend(project_id: number, change: (saved: readonly Card[]) => Card[]): void {
    if (boardContext.isActiveProject(project_id)) return
    void silently(() => cardStore.scopedByProject({ id: project_id }).amendSnapshot(change))
  }

  /** With its parent, which counts it. */
  function keep(card: Card): void {
    const parent = cardStore.tryGet(card.parent_id)
    if (parent) keep(parent)
    amend(card.project_id, (saved) => {
      const old = saved.find(({ id }) => id === card.id)
      return [...saved.filter((other) => other !== old), { ...old, ...withoutProject(card) }]
    })
  }

  function drop(project_id: number, gone: Card): void {
    const parent = cardStore.tryGet(gone.parent_id)
    if (parent) keep(parent)
    const isBelow = ({ path }: Card) => path.some(({ id }) => id === String(gone.id))
    amend(project_id, (saved) => saved.filter((card) => card.id !== gone.id && !isBelow(card)))
  }

  cardStore.on('locked', (card) => void (homes.has(card) || homes.set(card, card.project_id)))
  cardStore.on('unlocked', (written) => {
    if (written._temp) return
    const home = homes.get(written) ?? written.project_id
    homes.delete(written)
    void silently(async () => {
      const isLeft = !boardContext.isActiveProject(home)
      const card = cardStore.tryGet(written.id) ?? (isLeft ? await cardWriter.find(written) : null)
      if (card) keep(card)
      if (card?.project_id !== home) drop(home, written)
    })
  })
  for (const deleted of ['cardDeleted', 'cardDeletedByOthers'] as const)
    appEvents.on(deleted, (...[card]) => drop(card.project_id, card))
}
