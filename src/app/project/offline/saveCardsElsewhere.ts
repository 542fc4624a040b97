import { withoutProject } from '@/app/card/store/cardStoreLoader'
import { appEvents } from '@/app/common/appEvents'
import type { Services } from '@/app/registry'
import type { Card } from '@/services/records'
import { silently } from '@/store'

/** What the user changes in a workspace that is not open, or no longer, goes into its saved copy as well. */
export function saveCardsElsewhere({ boardContext, cardStore, cardWriter }: Services): void {
  /** The workspaces of the cards that are being written. */
  const homes = new WeakMap<Card, number>()

  /** Puts the card into the copy, or takes it out with all below it. Its parent goes along, as it counts its cards. */
  function amend(project_id: number, card: Card, isThere: boolean): void {
    if (boardContext.isActiveProject(project_id)) return
    const parent = cardStore.tryGet(card.parent_id)
    const newer = [isThere ? card : null, parent].filter((one) => one?.project_id === project_id) as Card[]
    const isGone = ({ id, path }: Card) =>
      !isThere && (id === card.id || path.some((above) => above.id === String(card.id)))
    const change = (saved: readonly Card[]) => {
      const old = new Map(saved.map((one) => [one.id, one]))
      for (const one of newer) old.set(one.id, { ...old.get(one.id), ...withoutProject(one) })
      return [...old.values()].filter((one) => !isGone(one))
    }
    void silently(() => cardStore.scopedByProject({ id: project_id }).amendSnapshot(change))
  }

  cardStore.on('locked', (card) => void (homes.has(card) || homes.set(card, card.project_id)))
  cardStore.on('unlocked', (written) => {
    if (written._temp) return
    const home = homes.get(written) ?? written.project_id
    homes.delete(written)
    void silently(async () => {
      const isLeft = !boardContext.isActiveProject(home)
      const card = cardStore.tryGet(written.id) ?? (isLeft ? await cardWriter.find(written) : null)
      if (card) amend(card.project_id, card, true)
      if (card?.project_id !== home) amend(home, written, false)
    })
  })
  for (const deleted of ['cardDeleted', 'cardDeletedByOthers'] as const)
    appEvents.on(deleted, (...[card]) => amend(card.project_id, card, false))
}
