/*
 * Fills the stores from what a share link has brought, so that it can be shown like any other
 * board or card. `storeWorkspace` resets four stores, has `giveBackAtEnd` arrange what the end of
 * the screen undoes, and then stores the project without permissions. `storeSharedCard` builds on
 * it and adds the card and its children. `storeAround` spreads what a single card carries, and
 * also serves the cards that a shared view loads later.
 */
import { objectOmit } from '@vueuse/core'
import type { StoredLogType } from '@/app/project/projectLogTypeStore'
import type { OpenedBoard } from '@/app/project/projectStoreLoader'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, CardGroup, UserRef } from '@/services/records'
import { StoreLocalStorage } from '@/store'
import type { CardWithRecords, SharedCard, SharedWorkspace } from './sharedLink'

function addMissing<R extends { id: unknown }>(
  store: { exists(id: unknown): boolean; insert(record: NoInfer<R>): unknown },
  records: readonly (R | null | undefined)[] | undefined,
): void {
  // A record that the store already has is left as it is. Null entries are skipped, such as the
  // parent of a card that has none.
  for (const record of records ?? []) if (record && !store.exists(record.id)) store.insert({ ...record })
}

/** What a link has brought leaves with its page: it is none of the user's workspaces, and the next link may show less. */
function giveBackAtEnd(screen: Screen, { project }: SharedWorkspace): void {
  const { activityStore, cardStore, currentUser, orgStore, projectStore, requestFormStore, viewStore } =
    services
  const { id, owner } = project
  // A tab that is closed gives nothing back.
  screen.whenEnded(StoreLocalStorage.holdWrites())
  const held = currentUser.isAuthenticated() && projectStore.tryGet(id)
  if (held) {
    // Copied before `storeWorkspace` upserts the read-only project, so that the end can put the
    // user's own one back. Nothing is removed in this case.
    const before = { ...held }
    screen.whenEnded(() => projectStore.update(before))
    return
  }
  // Has to be worked out before the upserts in `storeWorkspace`, while `exists` still tells old
  // from new. With group types 1 and 2 in the store and 2 and 3 in the link, 3 alone is forgotten
  // at the end.
  const brought = [
    { store: orgStore, records: owner.type === 'org' ? [owner] : [] },
    { store: services.cardGroupTypeStore, records: project.group_types ?? [] },
    { store: services.cardStateStore, records: project.board_states ?? [] },
  ].flatMap(({ store, records }) =>
    records.filter((record) => !store.exists(record.id)).map((record) => ({ store, key: record.id })),
  )
  function forget(): void {
    for (const store of [activityStore, viewStore, requestFormStore, cardStore])
      store.removeAll({ project_id: id })
    projectStore.removeAll({ id })
    for (const { store, key } of brought) store.removeAll((record: { id: unknown }) => record.id === key)
  }
  // Run now as well, so that older records of this project do not mix with those of the link.
  forget()
  screen.whenEnded(forget)
}

/** Puts the workspace of a shared card or view into the stores, read-only and until the screen ends. */
export function storeWorkspace(screen: Screen, shared: SharedWorkspace): OpenedBoard {
  const { activityStore, cardGroupStore, cardGroupTypeStore, cardModelStore, projectLogTypeStore } = services
  const { projectMemberStore, projectStore, projectStoreLoader } = services
  for (const store of [cardModelStore, cardGroupStore, projectLogTypeStore, projectMemberStore]) {
    store.resetWithoutLocalStorage()
  }
  giveBackAtEnd(screen, shared)
  // The overrides follow the spread, so they win over whatever permissions came with the project.
  const project = projectStore.upsert(
    projectStoreLoader.sideLoad({ ...shared.project, user_permissions: [], can_edit: false }),
  )
  const board = projectStoreLoader.sideLoadBoard(project) ?? project.top_level_card
  activityStore.upsertMany(shared.activities)
  cardGroupTypeStore.upsertMany(shared.group_types)
  return { project, board }
}

/** Spreads the records that a card has brought along, but for its groups. */
export function storeAround(card: CardWithRecords): void {
  const { activityStore, cardModelStore, cardStore, projectLogTypeStore, projectMemberStore } = services
  addMissing(cardStore, [card.parent])
  addMissing(cardModelStore, [card.model])
  addMissing(projectLogTypeStore, card.log_types as StoredLogType[] | undefined)
  addMissing(activityStore, card.stream)
  const members = projectMemberStore.scopedByProject(card.project_id)
  for (const { type, value } of (card as Partial<Card>).attributes ?? []) {
    if (type !== 'members') continue
    for (const user of (value ?? []) as UserRef[]) {
      if (!members.getByUserId(user.id)) projectMemberStore.upsert({ project_id: card.project_id, user })
    }
  }
}

function storeCard(card: CardWithRecords): Card {
  const stored = services.cardStore.upsert(card)
  storeAround(card)
  addMissing(services.cardGroupStore, card.groups as CardGroup[] | undefined)
  return stored
}

export function storeSharedCard(screen: Screen, shared: SharedCard): Card {
  // Has to come first: unless the user already holds the workspace, it removes the cards of this
  // project from the store.
  storeWorkspace(screen, shared)
  const stored = storeCard(objectOmit(shared, ['project', 'activities', 'group_types', 'children']))
  for (const child of shared.children ?? []) storeCard(child)
  return stored
}
