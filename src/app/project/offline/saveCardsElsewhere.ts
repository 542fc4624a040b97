import { withoutProject } from '@/app/card/store/cardStoreLoader'
import { appEvents } from '@/app/common/appEvents'
import type { Services } from '@/app/registry'
import type { Card, Id } from '@/services/records'
import { silently } from '@/store'

/** What the user changes in a workspace that is not open, or no longer, goes into its saved copy as well. */
export function saveCardsElsewhere({ boardContext, cardStore, cardWriter }: Services): void {
  /** The workspaces of the cards that are being written. */
  const homes = new WeakMap<Card, number>()

  function amend(project_id: number, change: (saved: readonly Card[]) => Card[]): void {
    if (boardContext.isActiveProject(project_id)) return
    void silently(() => cardStore.scopedByProject({ id: project_id }).amendSnapshot(change))
  }

  const drop = (project_id: number, gone: Id) =>
    amend(project_id, (saved) =>
      saved.filter(({ id, path }) => id !== gone && !path.some((above) => above.id === String(gone))),
    )

  cardStore.on('locked', (card) => void (homes.has(card) || homes.set(card, card.project_id)))
  cardStore.on('unlocked', (written) => {
    const { _temp, id } = written
    const home = homes.get(written) ?? written.project_id
    homes.delete(written)
    if (_temp || boardContext.isActiveProject(home)) return
    void silently(async () => {
      const card = cardStore.tryGet(id) ?? (await cardWriter.find({ id }))
      if (card?.project_id !== home) return drop(home, id)
      amend(home, (saved) => saved.map((old) => (old.id === id ? { ...old, ...withoutProject(card) } : old)))
    })
  })
  for (const deleted of ['cardDeleted', 'cardDeletedByOthers'] as const)
    appEvents.on(deleted, (...[{ id, project_id }]) => drop(project_id, id))
}
