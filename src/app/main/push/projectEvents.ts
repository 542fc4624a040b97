/*
 * Keeps the stores in step with events that concern a whole workspace. Small changes, such as
 * field options or import errors, are written straight into the held records, while most others
 * lead to a new load. Removals go through removeForGood, so their steps look the record up again
 * and may run twice. A finished batch is sorted by kind and operation: what can be worked out from
 * the ids is done here, and the rest is loaded. Many paths end in refreshFilter, which gathers a
 * burst of calls into one.
 */
import { appEvents } from '@/app/common/appEvents'
import { keepTrying } from '@/app/common/records/tryLater'
import { services } from '@/app/registry'
import type { Attribute, Card, Id } from '@/services/records'
import { silently } from '@/store'
import { ofId, ofList, removeForGood, type PushHandlers } from './eventData'
import type { PushScreen, Refreshes } from './refreshes'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** A batch operation shows on the board, or can no longer be followed. */
    projectBatchEnd: []
  }
}

/**
 * The order in which the event lists its data. The card ids are unknown until finishBatch has
 * checked that they are an array.
 */
type Batch = [kind: string, operation: string, cardIds: unknown, userId: number]

/** Takes the batch message away, also when nobody here would hear of the end: the board is left, cut off, or read anew. */
export function endBatches(): void {
  appEvents.emit('projectBatchEnd')
  services.swalService.hideProcessingMessage('batch')
}

/** What happens to the workspace as a whole: its settings, fields, card types, views and long jobs. */
export function projectEvents(refreshes: Refreshes, screen: PushScreen): PushHandlers {
  const {
    cardGroupStore,
    cardModelStore,
    cardStore,
    cardSubscriptionStore,
    currentUser,
    projectMemberStore,
    projectStore,
    projectTaskStore,
    router,
    viewStore,
  } = services
  const { isOpen, project } = screen
  screen.whenEnded(endBatches)
  // Acts on the loss of the connection only. The function that stops listening is handed to
  // whenEnded, so the listener goes with the screen.
  screen.whenEnded(appEvents.on('connectivityChanged', (connected) => connected || endBatches()))
  const cards = cardStore.loader()
  // Ids without a record here drop out: for [4, 9] with only 4 in the store, the result is one
  // card.
  const held = (ids: readonly Id[]) => ids.flatMap((id) => cardStore.tryGet(id) ?? [])

  const loadProject = () => void keepTrying(() => projectStore.loader().get.load(project.id))

  const loadModel = ofId((id) => {
    void keepTrying(() => cardModelStore.loader().get.load(id))
    refreshes.refreshFilter()
  })

  /** What a formula field tells of its computation, in its options. */
  const changeField = (fieldId: number, options: NonNullable<Attribute['options']>) =>
    screen.nextUpdate(() => {
      // Looked up when the update runs, not when the event arrives, as the field may be gone by
      // then.
      const field = cardModelStore.getAttribute(fieldId)
      if (!field) return
      // The options are merged, so a computation that ends sets computing to false and leaves the
      // type hint as it was.
      const changed = { id: field.id, options: { ...field.options, ...options } }
      cardModelStore.updateAttribute(cardModelStore.getAttributeOwner(field), changed)
    })

  const loadTasks = () => void projectTaskStore.loader().loadAllForProject(project)

  /** Loads cards that a batch has made or changed. Those that are new here are counted by the server alone. */
  async function loadAfterBatch(load: () => Promise<Card[]>): Promise<Card[]> {
    // Must be noted before the load, because afterwards new cards can't be told from those that
    // were here.
    const known = new Set(cardStore.query().pluck('id'))
    const loaded = await load()
    const boards = loaded.filter(({ id }) => !known.has(id)).map(({ parent_id }) => parent_id)
    // New cards with the parents 7, 7 and null give [7]: each board is loaded once, and a card
    // without a parent asks for none.
    const ids = [...new Set(boards)].filter((id) => id !== null)
    if (ids.length) void cards.loadSomeCardsOfProject(project, ids)
    for (const id of ids) void cardGroupStore.loader().loadAllAvailableForCard({ id })
    refreshes.refreshFilter()
    return loaded
  }

  async function loadChanged(ids: Id[]): Promise<void> {
    const loaded = await loadAfterBatch(() => cards.loadSomeCardsOfProject(project, ids))
    const found = new Set(loaded.map(({ id }) => id))
    // An id that was asked for but didn't come back counts as gone. Asked for 1, 2 and 3 and given
    // 1 and 3, this removes 2. A load that fails throws before this line and removes nothing.
    removeAll(ids.filter((id) => !found.has(id)))
  }

  const archiveAll = (ids: readonly Id[]) =>
    cardStore.updateMany(held(ids), { is_archived: true, is_pinned: false })

  /** What is below a card goes with it. Archived first, so that nobody counts them any more. */
  function removeAll(ids: readonly Id[]): void {
    // Collected before anything is archived. A listed card can also be below another listed one,
    // so the ids pass through a set and each is handled once.
    const below = held(ids).flatMap((card) =>
      cardStore.scopedByParent(card, undefined, true).query().pluck<Id>('id'),
    )
    cardStore.transaction(() => cardStore.removeMany(archiveAll([...new Set([...ids, ...below])])))
  }

  function finishBatch(...[kind, operation, listed, userId]: Batch): void {
    const ids = Array.isArray(listed) ? (listed as Id[]) : []
    refreshes.secondLook.noteBatch(ids)
    const isOfCards = kind === 'cards'
    if (isOfCards && (operation === 'subscribe' || operation === 'unsubscribe')) {
      // Subscriptions belong to one user, so those that somebody else changed in a batch don't
      // touch the ones here.
      if (userId !== currentUser.id) return
      for (const card of held(ids)) cardSubscriptionStore[operation](card)
      refreshes.refreshFilter()
    } else if (isOfCards && operation === 'archive') archiveAll(ids)
    else if (isOfCards && operation === 'delete') removeAll(ids)
    else if (isOfCards && operation === 'copy')
      void silently(() => loadAfterBatch(() => cards.loadAllCardsOf(project, isOpen)))
    else if (ids.length) void silently(() => loadChanged(ids))
    // Doesn't wait for the loads started above, which go on in the background.
    endBatches()
  }

  return {
    project_updated() {
      loadProject()
      // They don't come with the workspace.
      void projectMemberStore.loader().loadForProject(project.id)
    },
    project_guide_updated: () => void projectStore.loader().loadGuide(project),
    project_status_changed: () => {
      services.boardContext.clearPreviousProject()
      services.boardContext.preventSavingPreviousProject()
      void router.reload()
    },
    project_import_errors: ofList((userId: number, import_errors: string[]) => {
      if (userId === currentUser.id) projectStore.update(project, { import_errors })
    }),
    project_batch_done: ofList(finishBatch),

    project_formula_recomputed(ids) {
      // Without a list of ids the formula may have changed any card, so all are loaded.
      void (Array.isArray(ids)
        ? cards.loadSomeCardsOfProject(project, ids as Id[])
        : cards.loadAllCardsOf(project, isOpen))
      refreshes.refreshFilter()
    },
    project_formula_compute_start: ofList((id: number, type_hint: string) =>
      changeField(id, { computing: true, type_hint, parse_error: false }),
    ),
    project_formula_compute_end: ofList((id: number) => changeField(id, { computing: false })),
    project_formula_compute_error: ofList((id: number, parse_error: unknown) =>
      changeField(id, { parse_error }),
    ),

    model_created: loadModel,
    model_updated: loadModel,
    model_enabled: loadModel,
    model_disabled: loadModel,
    model_deleted: ofId((id) =>
      removeForGood(cardModelStore.loader(), () => {
        if (!cardModelStore.exists(id)) return
        cardModelStore.removeById(id)
        refreshes.refreshFilter()
      }),
    ),
    model_attribute_moved: () => {
      void cardModelStore.loader().loadAllEnabledForProject(project)
      // The order of the fields is also kept in the workspace's own record, so loading the models
      // alone would leave it old.
      loadProject()
      refreshes.refreshFilter()
    },

    view_created: ofId((id) => void viewStore.loader().get(id)),
    view_updated: ofId((id) => void viewStore.loader().get.load(id)),
    view_deleted: ofId((id) =>
      removeForGood(viewStore.loader(), () => {
        if (viewStore.exists(id)) viewStore.removeById(id)
      }),
    ),

    recurring_card_added: loadTasks,
    recurring_card_updated: loadTasks,
    recurring_card_deleted: ofId((id) =>
      removeForGood(projectTaskStore.loader(), () => {
        const task = projectTaskStore.tryGet(id)
        if (!task) return
        // The template card goes with its task. It is removed first, while the task still tells
        // its id; if the card isn't here, held gives an empty list.
        cardStore.removeMany(held([task.template_id]))
        projectTaskStore.remove(task)
      }),
    ),
  }
}
