import { withServices } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { BoardPayload, Card, FilterScope, Id, LinkedCard, Project } from '@/services/records'
import {
  Matchers,
  nextPageOf,
  nextTask,
  session,
  silently,
  StoreLoader,
  type LoadAction,
  type LoadResponse,
} from '@/store'
import type { CardStore } from './cardStore'
import { isValidMirror } from './links'

/** The ids stand in the address, and servers refuse one of more than 8 kB. */
const idsPerRequest = 300

/** Brings cards from the server, one by one or in lists, with the workspaces and types that they need to be drawn. */
export class CardStoreLoader extends withServices(
  StoreLoader<CardStore>,
  'cardGroupTypeStore',
  'cardModelStore',
  'cardsService',
  'customSerializer',
  'organizationsService',
  'projectStore',
  'projectsService',
  'searchService',
  'share_objectsService',
) {
  get = this._getter((access, id: Id) => access(id, this.cardsService.get_card, { card_id: id }))

  /** A card that somebody has just created; nothing if it came another way. Here, nobody counts it yet. */
  async loadCreated(id: Id): Promise<Card | null> {
    const { data } = await this._request(this.cardsService.get_card, { card_id: id })
    const card = data as Card
    await this.sideLoad([card])
    const { store } = this
    if (store.exists(id)) return null
    return store.transaction(() => {
      const created = store.insert(withoutProject(card), true)
      store.reorderGroupsAfterCreation(created)
      return created
    })
  }

  loadByRef(project: { id: number }, ref: number) {
    return this._load(this.projectsService.get_card_by_ref, { project_id: project.id, ref })
  }

  loadChildrenOf(parent: Card, isWanted?: () => boolean) {
    const params = { card_id: parent.id, sort: 'smart' }
    const scope = this.store.scopedByParent(parent, false)
    return this.loadAll(this.cardsService.list_children, params, scope, isWanted)
  }

  loadArchivedChildrenOf(parent: Card) {
    const params = { card_id: parent.id }
    return this.loadAll(
      this.cardsService.list_archived_children,
      params,
      this.store.scopedByParent(parent, true),
    )
  }

  loadDescendantsOf(parent: Card) {
    const params = { card_id: parent.id, sort: 'smart' }
    return this.loadAll(this.cardsService.list_descendants, params, this.store.scopedByParent(parent, false))
  }

  loadArchivedDescendantsOf(parent: Card) {
    const params = { card_id: parent.id }
    return this.loadAll(
      this.cardsService.list_archived_descendants,
      params,
      this.store.scopedByParent(parent, true),
    )
  }

  /** `excludedBoard`: its children are left out. */
  loadAllCardsOf(project: { id: number }, isWanted?: () => boolean, excludedBoard?: Card) {
    const params = { project_id: project.id, sort: 'smart', exclude_children_of: excludedBoard?.id ?? null }
    const scope = this.store
      .scopedByProject(project, false)
      .scoped((card) => !excludedBoard || card.parent_id !== excludedBoard.id)
    return this.loadAll(this.projectsService.list_cards, params, scope, isWanted)
  }

  loadSomeCardsOfProject(project: { id: number }, cardIds: readonly Id[]) {
    return silently(async () => {
      const result: Card[] = []
      for (let start = 0; start < cardIds.length; start += idsPerRequest) {
        const params = {
          project_id: project.id,
          card_ids: cardIds.slice(start, start + idsPerRequest),
          sort: 'smart',
        }
        result.push(...(await this._loadPages(this.projectsService.list_cards, params)))
      }
      return result
    })
  }

  loadAllArchivedCardsOf(project: { id: number }, isWanted?: () => boolean) {
    const params = { project_id: project.id, with_archived: true }
    const scope = this.store.scopedByProject(project, true)
    return this.loadAll(this.projectsService.list_cards, params, scope, isWanted)
  }

  /** Nothing is loaded beside them: they bring along what they need, and a guest could not ask for it. */
  loadAllCardsOfSharedView(token: string): Promise<Card[]> {
    const from = async (page: number | string): Promise<Card[]> => {
      const response = await this._request(this.share_objectsService.list_cards, {
        token,
        sort: 'smart',
        page,
      })
      const cards = this.store.upsertMany((response.data as Card[]).map(withoutProject))
      const next = nextPageOf(response)
      return next ? [...cards, ...(await from(next))] : cards
    }
    return silently(() => from(1))
  }

  search(query: string, scopes?: FilterScope[] | string | null, limit?: number | null) {
    const filter_scopes = this.customSerializer.filterScopesToString(scopes)
    const params = { filters: query, filter_scopes, limit, sort: 'smart' }
    return this._loadPages(this.searchService.search, params)
  }

  /** For those who show the first cards while the others are on their way. */
  searchPages(query: string) {
    return this._pages(this.searchService.search, { filters: query, sort: 'smart' })
  }

  searchOrg(org: { id: number }, query: string) {
    const params = { org_id: org.id, filters: query, sort: 'smart' }
    return this._loadPages(this.organizationsService.search, params)
  }

  override async _processLoadResponse(card: Card): Promise<Card> {
    await this.sideLoad([card])
    return this.store.upsert(withoutProject(card))
  }

  override async _processLoadManyResponse(cards: Card[]): Promise<Card[]> {
    await this.sideLoad(cards)
    return this.store.upsertMany(cards.map(withoutProject))
  }

  /**
   * Loads all cards of a scope; those that it held before and the server no longer lists are gone. An answer that nobody
   * wants any more is not stored: it may be older than what has been loaded since.
   */
  private loadAll<Params extends object>(
    action: LoadAction<Params>,
    params: Params,
    scope: CardStore,
    isWanted = () => true,
  ): Promise<Card[]> {
    return silently(async () => {
      // Nobody but the user can give up a card that waits to be saved, and once it is saved the list may be older.
      const held = scope.query({ _temp: Matchers.isFalsy }).toArray()
      const result: Card[] = []
      const endUnlessWanted = () => {
        if (!isWanted()) throw new ApiFailure(0)
      }
      for (let page: number | string | null = 1; page;) {
        const response: LoadResponse = await this._request(action, { ...params, page })
        const cards = response.data as Card[]
        await this.sideLoad(cards)
        page = nextPageOf(response)
        // In a long list, reading a page is enough for one task, and so is storing and drawing it.
        const isLong = page !== null || result.length > 0
        if (isLong) await session.during(nextTask())
        endUnlessWanted()
        result.push(...this.store.takeOver(cards.map(withoutProject)))
        if (isLong) await session.during(nextTask())
      }
      endUnlessWanted()
      // A board that was opened meanwhile has made other objects for them.
      const listed = new Set(result.map(({ id }) => id))
      // A workspace keeps its top-level card.
      const isGone = ({ id, parent_id }: Card) => !listed.has(id) && parent_id !== null && scope.exists(id)
      this.store.removeMany(held.filter(isGone))
      return result
    })
  }

  /** Whatever cannot be had, the cards are stored all the same. */
  private async sideLoad(cards: readonly Card[]): Promise<void> {
    const shown = cards.filter(isValidMirror).flatMap(({ link }) => link ?? [])
    const needed = [...cards, ...shown]
    const projects = new Map<number | undefined, Card | LinkedCard>()
    for (const card of needed)
      if (!projects.get(card.project_id)?.project) projects.set(card.project_id, card)
    await Promise.allSettled([...projects.values()].map((card) => this.loadProject(card)))
    const models = new Set(needed.map(({ model_id }) => model_id))
    await Promise.allSettled(
      [...models].map((model_id) => this.cardModelStore.loader().getForCard({ model_id })),
    )
  }

  private async loadProject({ project_id, project }: Card | LinkedCard): Promise<void> {
    if (project_id === undefined) return
    const { cardGroupTypeStore, cardModelStore, projectStore } = this
    const held = projectStore.tryGet(project_id)
    // Lists elsewhere hold workspaces in a short form, without their fields.
    if (!(held as Partial<Project> | null)?.attributes) {
      if (project) projectStore.upsert(projectStore.loader().sideLoad(project))
      else await projectStore.loader().get.load(project_id)
    } else if (held?.attributes.length && !cardModelStore.tryGet(`project${held.id}`)?.attributes.length) {
      cardModelStore.upsertMany(projectStore.getBaseModels(held))
    }
    // A workspace that was listed and never opened has come without them.
    const brought: BoardPayload | undefined = project
    const groupTypes = brought?.group_types ?? []
    cardGroupTypeStore.upsertMany(groupTypes.filter(({ id }) => !cardGroupTypeStore.exists(id)))
  }
}

export function withoutProject(card: Card): Card {
  delete card.project
  return card
}
