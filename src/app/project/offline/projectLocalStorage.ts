import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Id, Project } from '@/services/records'
import { Matchers, offMany, type Filters, type Off } from '@/store'

declare module '@/app/registry' {
  interface Services {
    projectLocalStorage: ProjectLocalStorage
  }
}

interface Saved {
  watchAll(callback: () => void): Off
  createSnapshot(): void
}

/** Listing thousands of cards takes its time, so one list serves for all changes of a moment. */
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
  private readonly saving = new WeakMap<Screen, Off>()

  /** Settles when the saved records are in. From then on every change is saved, until the screen ends. */
  async init(screen: Screen, project: Project): Promise<void> {
    await this.restore(screen, project, this.connectivity.offline)
    this.keep(screen, project)
  }

  /** The same for a page that has nothing but this device. Answers whether the workspace is kept here at all. */
  async initSaved(screen: Screen, project: Project): Promise<boolean> {
    const isKept = await this.restore(screen, project, true)
    if (isKept) this.keep(screen, project)
    return isKept
  }

  /** Takes the workspace out of memory and off this device. Answers which cards there were. */
  async forget(project: Project): Promise<Id[]> {
    const { subscriptions, cards, activities } = this.storesOf(project, () => false)
    // The database deletes what it was seen to hold.
    await Promise.all([cards, activities].map((store) => store.restoreSnapshot()))
    const held = this.cardStore.query({ project_id: project.id, _temp: Matchers.isFalsy }).toArray()
    activities.removeAll()
    this.letGo(held, true)
    for (const store of [cards, activities, ...subscriptions]) store.createSnapshot()
    return held.map(({ id }) => id)
  }

  private storesOf(project: Project, followed: Filters<object> = {}) {
    // Subscriptions don't name their workspace, but those in memory are all of the open one.
    const subscriptions = [this.cardGroupSubscriptionStore, this.cardSubscriptionStore].map((store) =>
      Object.assign(store.scoped(followed), { localStorageKey: `${store.typeName}-store-${project.id}` }),
    )
    // Cards that wait to be saved are kept by those who save them.
    const cards = this.cardStore.scopedByProject(project).scoped({ _temp: Matchers.isFalsy })
    const activities = this.activityStore.scoped({ project_id: project.id, stream_type: 'activity' })
    return { subscriptions, cards, activities }
  }

  /** Once the server has said what the user follows, saved subscriptions would only add what has ended. */
  private async restore(screen: Screen, project: Project, withSubscriptions: boolean): Promise<boolean> {
    const { subscriptions, cards, activities } = this.storesOf(project)
    const others = withSubscriptions ? [activities, ...subscriptions] : [activities]
    screen.whenEnded(() => {
      // Before anything leaves memory.
      this.saving.get(screen)?.()
      this.letGo(cards.query({ parent_id: Matchers.notNull }).toArray())
      for (const store of [...subscriptions, activities]) store.removeAll()
    })
    const [hasCards] = await Promise.all([cards, ...others].map((store) => store.restoreSnapshot()))
    for (const card of cards.query()) this.cardStore.textIndex.set(card)
    this.linkTopLevelCard(project)
    for (const store of [...subscriptions, cards, activities]) store.root.broadcast('changed')
    return hasCards
  }

  private keep(screen: Screen, project: Project): void {
    if (screen.ended) return
    const { subscriptions, cards, activities } = this.storesOf(project)
    this.saving.set(screen, offMany([...subscriptions, cards, activities].map(saveWhenChanged)))
  }

  /** A workspace from its saved copy brings a copy of its top-level card as well. */
  private linkTopLevelCard({ id, top_level_card, top_level_card_id }: Project): void {
    const held = this.cardStore.tryGet(top_level_card_id)
    if (held && held !== top_level_card) this.projectStore.update({ id, top_level_card: held })
  }

  /** Takes cards out of memory, and only `forGood` those that menus show at all times. */
  private letGo(cards: readonly Card[], forGood = false): void {
    const { appContext, cardStore } = this
    const recent = new Set(appContext.recentlyOpenedBoards)
    const links = cardStore.query({ is_link: true, broken_link: Matchers.isFalsy }).toArray()
    cardStore.transaction(() => {
      cardStore.removeMany(cards.filter((card) => forGood || (!card.is_pinned && !recent.has(card))))
      // The cards still exist, so the links to them are not broken.
      for (const link of links.filter(({ broken_link }) => broken_link)) {
        if (cardStore.exists(link.id)) cardStore.update(link, { broken_link: false })
        else link.broken_link = false
      }
    })
  }
}
