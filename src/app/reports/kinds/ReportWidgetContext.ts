import { BaseContext } from '@/app/cross-project-views/BaseContext'
import { fetchGroupSeeds, type GroupByGroups } from '@/app/cross-project-views/group-by/fetchGroupSeeds'
import type { GroupByChoice } from '@/app/cross-project-views/groupByList'
import { services } from '@/app/registry'
import type { Card, GroupBySpec, View } from '@/services/records'
import { isEqual, Matchers } from '@/store'
import { projectIdOf, type WidgetContent, type WidgetOptions } from '../widgets'

/** What a widget stores of its view: where the cards come from, it keeps apart. */
export const optionsOf = ({
  filter_scopes: _scopes,
  project_id: _id,
  ...options
}: Partial<View>): WidgetOptions => options

/** The view of a widget of cards. It becomes the active one when its groups have come; the newest one wins. */
export class ReportWidgetContext extends BaseContext {
  groupByChoices: GroupByChoice[] = []
  groupByGroups: GroupByGroups = []

  private cards?: readonly Card[]
  /** What the choices were fetched for, and what the groups. */
  private searched?: unknown
  private seeded?: GroupBySpec[]
  private runs = 0

  override get defaultProps(): Partial<View> {
    return { mode: 'list', mode_options: { showUngroupedCards: true } }
  }

  viewOf({ options, filter_scopes }: WidgetContent): View {
    const { defaultProps } = this
    const mode_options = { ...defaultProps.mode_options, ...(options as Partial<View>)?.mode_options }
    const project_id = projectIdOf(filter_scopes) ?? null
    // Figures leave out archived cards, and a list beside them is to show as many.
    const include_archived = false
    return { ...defaultProps, ...options, include_archived, filter_scopes, project_id, mode_options } as View
  }

  /** Rejects when the server cannot say what the cards can be grouped by. The view before then stays. */
  override async setView(view: View): Promise<void> {
    const run = ++this.runs
    this.latestView = view
    const { filter, filter_scopes } = view
    const subject = [filter ?? null, filter_scopes ?? null]
    if (!isEqual(subject, this.searched)) {
      const choices = await services.cardsViewGroupByListGenerator.generateFromFilter(filter, filter_scopes)
      if (run !== this.runs) return
      Object.assign(this, { groupByChoices: choices, searched: subject, seeded: undefined })
    }
    const specs = services.cardsViewsViewUtils.getCleanGroupBySpecsFromView(view)
    if (!isEqual(specs, this.seeded)) {
      const seeds = await this.fetchNameGroupByGroups(specs, filter, filter_scopes)
      if (run !== this.runs) return
      Object.assign(this, { groupByGroups: seeds, seeded: specs })
    }
    void super.setView(view)
  }

  /** Other cards may be of other workspaces, so the next view fetches its groups again. */
  setCards(cards: readonly Card[]): void {
    this.cards = cards
    this.seeded = undefined
    this.setCardStore(services.cardStore.scoped({ id: Matchers.any(cards.map(({ id }) => id)) }))
  }

  async fetchNameGroupByGroups(
    specs: GroupBySpec[],
    query: View['filter'],
    scopes: View['filter_scopes'],
  ): Promise<GroupByGroups> {
    while (!this.cardStore) await this.nextCardStore()
    return fetchGroupSeeds(specs, { query, scopes, cards: this.cards })
  }

  override reset(): void {
    this.runs++
    this.cards = this.searched = this.seeded = undefined
    this.groupByChoices = []
    this.groupByGroups = []
    super.reset()
  }

  private nextCardStore(): Promise<void> {
    return new Promise((resolve) => {
      const off = this.on('cardStoreChanged', () => resolve(off()))
    })
  }
}
