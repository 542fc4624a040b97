import { translation } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { Card, Id, StreamItem, UserRef } from '@/services/records'
import { nextTask, session, silently, Store, StoreLoader } from '@/store'

type ShownDates = Pick<StreamItem, 'formatted_date' | 'formatted_date_complete' | 'date_hours_only'>

/** So many items have their dates written in one task. */
const SLICE = 400

/** What may say of which card an item speaks. */
const refsOf = (item: StreamItem) =>
  item.stream_type === 'activity' ? [item.object, item.target, item.origin] : []

const cardIdOf = (ref: ReturnType<typeof refsOf>[number]): Id | undefined =>
  typeof ref === 'object' && ref?.type === 'Card' ? ref.id : undefined

/** What happened on cards and in workspaces: activities, comments and logs. */
export class ActivityStore extends withServices(
  Store<StreamItem, ActivityStoreLoader>,
  'cardStore',
  'dateFormatter',
) {
  override typeName = 'activity'
  /** Only the activities of open workspaces are saved, as snapshots. */
  override enableLocalStorage = false
  override localStorageScopedKey = true
  /** A stream comes whole at each change of its card, and writing its dates is most of the work. */
  private readonly shownDates = new Map<string, ShownDates>()

  override format(item: StreamItem): StreamItem {
    if (item.stream_type === 'activity' && typeof item.actor === 'string') {
      item.actor = { username: item.actor, display_name: item.actor } as UserRef
    }
    return Object.assign(item, this.datesOf(item))
  }

  /** Items carry their dates as texts, in the language in which they came. */
  rewriteDates(): void {
    for (const item of this.query().toArray()) Object.assign(item, this.datesOf(item))
  }

  /** In the language of now. */
  datesOf({ date }: Pick<StreamItem, 'date'>): ShownDates {
    const key = `${translation.locale} ${date}`
    const known = this.shownDates.get(key)
    if (known) return known
    const moment = this.dateFormatter.parseTimestamp(date)
    const [formatted_date, formatted_date_complete, date_hours_only] = ['LL', 'LLL', 'LT'].map((pattern) =>
      this.dateFormatter.format(moment, pattern),
    )
    const dates = { formatted_date, formatted_date_complete, date_hours_only }
    if (this.shownDates.size > 10_000) this.shownDates.clear()
    this.shownDates.set(key, dates)
    return dates
  }

  scopedForCard({ id }: { id: Id }): this {
    return this.scoped((item) => {
      const [object, target] = refsOf(item)
      return item.card_id === id || cardIdOf(object) === id || cardIdOf(target) === id
    })
  }

  /** Comments and logs stand for themselves, without the activity that tells of them. */
  getCardStream(card: { id: Id }): this {
    return this.scopedForCard(card).scoped((item) => {
      const [object] = refsOf(item)
      return typeof object !== 'object' || !['CardComment', 'CardLog'].includes(object?.type ?? '')
    })
  }

  scopedByActivitiesOnly(): this {
    return this.scoped({ stream_type: 'activity' })
  }

  scopedByProject({ id }: { id: number }): this {
    const isOfProject = (cardId?: Id) =>
      cardId !== undefined && this.cardStore.data.get(cardId)?.project_id === id
    return this.scoped(
      (item) => item.project_id === id || refsOf(item).some((ref) => isOfProject(cardIdOf(ref))),
    )
  }
}

export class ActivityStoreLoader extends withServices(
  StoreLoader<ActivityStore>,
  'card_streamService',
  'project_log_typesService',
  'projectsService',
) {
  /** An outdated answer may bring back what was deleted, which the next one then has to take away. */
  private readonly listed = new WeakSet<StreamItem>()

  loadAllForCard(card: Pick<Card, 'id'>): Promise<StreamItem[]> {
    const { list_stream } = this.card_streamService
    return this.loadWhole(this.store.scopedForCard(card), () =>
      this._loadMany(list_stream, { card_id: card.id }),
    )
  }

  loadAllForProject(
    project: { id: number },
    params: { from_date?: string; to_date?: string; user_id?: number; verb?: string } = {},
  ): Promise<StreamItem[]> {
    const all = { ...params, project_id: project.id }
    return this._loadMany(this.projectsService.list_activities, all)
  }

  loadAllForProjectBetweenDates(
    project: { id: number },
    from_date: string,
    to_date: string,
  ): Promise<StreamItem[]> {
    return this.loadAllForProject(project, { from_date, to_date })
  }

  loadLogsForProject(project: { id: number }, logType: { id: number }): Promise<StreamItem[]> {
    const { list_logs } = this.project_log_typesService
    const params = { project_id: project.id, type_id: logType.id }
    return this.loadWhole(this.store.scoped({ stream_type: 'log', ...params }), () =>
      this._loadMany(list_logs, params),
    )
  }

  /**
   * What such a list no longer holds is gone here as well, but for what the answer cannot know of: comments that wait to
   * be sent, and whatever has come since the question.
   */
  private loadWhole(held: ActivityStore, load: () => Promise<StreamItem[]>): Promise<StreamItem[]> {
    return silently(async () => {
      const before = new Set(held.query().toArray())
      const result = await load()
      const mayGo = (item: StreamItem) =>
        (before.has(item) || this.listed.has(item)) && !('offline' in item && item.offline)
      held.scoped(mayGo).removeAllNotMatching(result)
      for (const item of result) this.listed.add(item)
      return result
    })
  }

  /** The dates of a long answer are written bit by bit; it is stored at once, so that lists are drawn once. */
  override async _processLoadManyResponse(items: StreamItem[]): Promise<StreamItem[]> {
    for (let end = SLICE; end < items.length; end += SLICE) {
      for (const item of items.slice(end - SLICE, end)) this.store.format(item)
      await session.during(nextTask())
    }
    return super._processLoadManyResponse(items)
  }
}
