import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import { Matchers, type AnyStore } from '@/store'

declare module '@/app/registry' {
  interface Services {
    projectLocalStorage: ProjectLocalStorage
  }
}

/**
 * Keeps what belongs to an open workspace, and to no other screen, on this device. It comes back when the workspace
 * opens again, with a connection or without.
 */
export class ProjectLocalStorage extends Injectable(
  'activityStore',
  'cardGroupSubscriptionStore',
  'cardStore',
  'cardSubscriptionStore',
  'connectivity',
  'projectStore',
) {
  /** Settles when the saved records are in. From then on every change is saved, until the screen ends. */
  async init(screen: Screen, project: Project): Promise<void> {
    const { cardStore, connectivity } = this
    const cards = cardStore.scopedByProject(project)
    const activities = this.activityStore.scoped({ project_id: project.id, stream_type: 'activity' })
    const subscriptions = [this.cardGroupSubscriptionStore, this.cardSubscriptionStore]
    const stores: AnyStore[] = [...subscriptions, cards, activities]

    const offs: (() => void)[] = []
    screen.whenEnded(() => {
      for (const off of offs) off()
      this.letGo(cards.query({ parent_id: Matchers.notNull }).toArray())
      for (const store of [...subscriptions, activities]) store.removeAll()
    })

    // The server has just said what the user follows: old subscriptions would only add what has ended.
    const outdated: AnyStore[] = connectivity.connected ? subscriptions : []
    await Promise.all(
      stores.filter((store) => !outdated.includes(store)).map((store) => store.restoreSnapshot()),
    )
    for (const card of cards.query()) cardStore.textIndex.set(card)
    this.link(project)
    for (const store of stores) store.root.broadcast('changed')
    if (screen.ended) return
    offs.push(...stores.map((store) => store.watchAll(() => store.createSnapshot(), false)))
  }

  /** A workspace that was read from its saved copy has a copy of its top-level card as well. */
  private link(project: Project): void {
    const top_level_card = this.cardStore.tryGet(project.top_level_card_id)
    if (top_level_card && top_level_card !== project.top_level_card) {
      this.projectStore.update({ id: project.id, top_level_card })
    }
  }

  /** The cards leave the memory, but they still exist: links to them are not broken. */
  private letGo(cards: readonly Card[]): void {
    const { cardStore } = this
    const links = cardStore.query({ is_link: true, broken_link: Matchers.isFalsy }).toArray()
    cardStore.transaction(() => {
      cardStore.removeMany(cards)
      for (const link of links) {
        if (cardStore.exists(link.id)) cardStore.update(link, { broken_link: false })
        else link.broken_link = false
      }
    })
  }
}
