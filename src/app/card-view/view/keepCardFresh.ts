import { promiseTimeout, useDebounceFn } from '@vueuse/core'
import { shallowReactive } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { keepTrying, tryLater } from '@/app/common/records/tryLater'
import { removeDeleted } from '@/app/main/push/cardEvents'
import { roomFor } from '@/app/project/board/page/projectRoom'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { isPassing, outdateRequests, type LoadFailure } from '@/store'
import type { CardViewProps } from '../cardViewProps'

/** Whether an open card is known as the server has it. Nothing is to be edited over an old copy. */
export interface Freshness {
  isFresh: boolean
  /** It could not be fetched. */
  hasFailed: boolean
  /** Rises when the cards below may have changed. */
  changesBelow: number
  read: () => void
}

const joinPatience = 300

/** What a workspace tells of its cards: the id of the card comes first. These may change what lies below another. */
const moves = [
  'card_created',
  'card_relocated',
  'card_archived',
  'card_restored',
  'card_root_changed',
  'card_deleted',
]
const news = [
  ...moves,
  'card_updated',
  'card_added_to_group',
  'card_comment_posted',
  'card_comment_edited',
  'card_comment_pinned',
  'card_comment_unpinned',
  'card_comment_deleted',
]
/** Any card may be among these. */
const newsOfMany = ['project_batch_done', 'project_formula_recomputed']
const newsOfFields = ['project_updated', 'model_updated', 'model_attribute_moved']

/** What no open board follows is fetched when it opens, and whenever its workspace tells of it. */
export function keepCardFresh(
  card: Card,
  screen: Screen,
  { loadRelated, isShared }: Pick<CardViewProps, 'loadRelated' | 'isShared'>,
): Freshness {
  const {
    appContext,
    boardContext,
    cardModelStore,
    cardStore,
    connectivity,
    currentUser,
    presenceService,
    projectStore,
    pushService,
    storePushUpdater,
  } = services
  const isKept = () => storePushUpdater.follows(card)
  const state: Freshness = shallowReactive({
    // With all that belongs to it, it has just come from the server.
    isFresh: !!(loadRelated || isShared || card._temp) || isKept(),
    hasFailed: false,
    changesBelow: 0,
    read: () => void read(),
  })
  // A guest cannot ask for it.
  if (isShared) return state

  let stopTrying = () => {}
  screen.whenEnded(() => stopTrying())
  async function load(): Promise<void> {
    if (connectivity.offline || screen.ended) return
    // The server has yet to hear of it, and answers with the card as it is then.
    if (card._temp) return void (state.isFresh = true)
    state.hasFailed = false
    stopTrying()
    try {
      await cardStore.loader().get.load(card.id)
      state.isFresh = true
    } catch (failure) {
      const { status } = failure as LoadFailure
      if (status === 404 && cardStore.exists(card.id)) return removeDeleted(card)
      state.hasFailed = true
      if (isPassing({ status }) && !screen.ended) stopTrying = tryLater(state.read)
      // If the user has lost its workspace, that comes out there.
      if (status === 403) void appContext.refresh()
    }
  }

  const read = () => new Promise<void>((done) => cardStore.unlocked(card, () => done(load())))
  const readCards = () => {
    state.read()
    state.changesBelow++
  }
  function readFields(): void {
    const { model_id, project_id } = card
    void keepTrying(() => projectStore.loader().get.load(project_id))
    if (model_id != null) void keepTrying(() => cardModelStore.loader().get.load(model_id))
  }
  const readAll = () => {
    readCards()
    readFields()
  }
  const unlessKept = (step: () => void) => () => void (isKept() || screen.ended || step())
  const readSoon = useDebounceFn(unlessKept(readCards), 500, { maxWait: 5000 })

  function hear(event: string, id: unknown): void {
    const isHere = cardStore.exists(id)
    const isBelow = isHere && cardStore.scopedByParent(card, undefined, true).exists(id)
    if (id !== card.id && !isBelow && (isHere || !moves.includes(event))) return
    if (id === card.id) unlessKept(state.read)()
    else void readSoon()
  }

  async function followRoom(): Promise<void> {
    const { push_id } = await projectStore.loader().get(card.project_id)
    if (screen.ended) return
    const room = roomFor(push_id, screen)
    room.whenEntered(() => {
      // Otherwise the others there would see where the user was before.
      if (!boardContext.isActive()) presenceService.updateCurrentLocation(card.title)
      unlessKept(readAll)()
    })
    const listen = (events: string[], follow: (event: string, data: unknown) => void) => {
      for (const event of events) {
        room.on(event, (data) => {
          outdateRequests()
          follow(event, data)
        })
      }
    }
    listen(news, (event, data) => Array.isArray(data) && hear(event, data[0]))
    listen(newsOfMany, () => void readSoon())
    listen(newsOfFields, unlessKept(readFields))
    await Promise.race([room.enter(), promiseTimeout(joinPatience)])
  }

  connectivity.watch(screen, readCards, () => (state.isFresh = false), false)
  screen.whenEnded(appEvents.on('boardCatchesUp', (steps) => void (card._temp || steps.push(read()))))
  if (isKept()) return state
  screen.whenEnded(pushService.onResumed(unlessKept(readAll)))
  const joined = currentUser.isAuthenticated() ? followRoom().catch(() => {}) : Promise.resolve()
  void joined.then(() => state.isFresh || state.read())
  return state
}
