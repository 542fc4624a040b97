import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import { Matchers, type Off } from '@/store'

declare module '@/app/registry' {
  interface Services {
    projectLocalStorage: ProjectLocalStorage
  }
}

interface Saved {
  watchAll(callback: () => void): Off
  createSnapshot(): void
}

/** A copy of thousands of cards takes its time, so one serves for all changes of a moment. */
function saveWhenChanged(store: Saved): Off {
  let timer: ReturnType<typeof setTimeout> | undefined
  const save = () => {
    clearTimeout(timer)
    timer = undefined
    store.createSnapshot()
  }
  const off = store.watchAll(() => (timer ??= setTimeout(save, 500)))
  return () => {
    off()
    if (timer) save()
  }
}

/**
 * Keeps the cards of an open workspace, and what else is in memory only while it is open, on this device. They come
 * back when the workspace opens again, with a connection or without.
 */
export class ProjectLocalStorage extends Injectable(
  'activityStore',
  'appContext',
  'cardGroupSubscriptionStore',
  'cardStore',
  'cardSubscriptionStore',
  'connectivity',
  'projectStore',
) {
  /** Settles when the saved records are in. From then on every change is saved, until the screen ends. */
  async init(screen: Screen, project: Project): Promise<void> {
    // Cards that wait to be saved are kept by those who save them.
    const cards = this.cardStore.scopedByProject(project).scoped({ _temp: Matchers.isFalsy })
    const activities = this.activityStore.scoped({ project_id: project.id, stream_type: 'activity' })
    const subscriptions = [this.cardGroupSubscriptionStore, this.cardSubscriptionStore]
    const stores = [...subscriptions, cards, activities]
    const saving: Off[] = []
    screen.whenEnded(() => {
      for (const off of saving) off()
      this.letGo(cards.query({ parent_id: Matchers.notNull }).toArray())
      for (const store of [...subscriptions, activities]) store.removeAll()
    })

    // With a connection the server has just said what the user follows, and the saved copy would add what has ended.
    const restored = !this.connectivity.offline ? [cards, activities] : stores
    await Promise.all(restored.map((store) => store.restoreSnapshot()))
    for (const card of cards.query()) this.cardStore.textIndex.set(card)
    this.linkTopLevelCard(project)
    for (const store of stores) store.root.broadcast('changed')
    if (!screen.ended) saving.push(...stores.map(saveWhenChanged))
  }

  /** A workspace from its saved copy brings a copy of its top-level card as well. */
  private linkTopLevelCard({ id, top_level_card, top_level_card_id }: Project): void {
    const held = this.cardStore.tryGet(top_level_card_id)
    if (held && held !== top_level_card) this.projectStore.update({ id, top_level_card: held })
  }

  /** Takes cards out of memory, but for those that menus show at all times. */
  private letGo(cards: readonly Card[]): void {
    const { appContext, cardStore } = this
    const recent = new Set(appContext.recentlyOpenedBoards)
    const links = cardStore.query({ is_link: true, broken_link: Matchers.isFalsy }).toArray()
    cardStore.transaction(() => {
      cardStore.removeMany(cards.filter((card) => !card.is_pinned && !recent.has(card)))
      // The cards still exist, so the links to them are not broken.
      for (const link of links.filter(({ broken_link }) => broken_link)) {
        if (cardStore.exists(link.id)) cardStore.update(link, { broken_link: false })
        else link.broken_link = false
      }
    })
  }
}
