import { services } from '@/app/registry'
import type { CardGroup, Id, Project } from '@/services/records'
import type { AnyStore, LoadFailure } from '@/store'
import type { Questions } from './Suspects'

type Store = () => void

/**
 * Fetches cards and groups aside from the stores, and answers how to put them in. They go in together and as they are:
 * their counters and places fit each other already, so nothing may follow from them.
 */
export async function askAgain(project: Project, questions: Questions): Promise<Store> {
  const [storeCards, storeGroups] = await Promise.all([
    askForCards(project, questions.cardIds),
    askForGroups(project, questions),
  ])
  return () => storeGroups(storeCards)
}

async function askForCards(project: Project, ids: Id[]): Promise<Store> {
  const { cardStore } = services
  const fresh = aside(cardStore)
  if (ids.length) await fresh.loader().loadSomeCardsOfProject(project, ids)
  const unlisted = ids.filter((id) => !fresh.exists(id) && cardStore.tryGet(id)?.is_archived === false)
  const gone = await goneOf(unlisted, (id) => fresh.loader().get.load(id))
  return () =>
    cardStore.transaction(() => {
      cardStore.removeMany(gone.flatMap((id) => cardStore.tryGet(id) ?? []))
      cardStore.takeOver(fresh.query().toArray())
    })
}

async function askForGroups(
  project: Project,
  { boardIds, groups }: Questions,
): Promise<(storeCards: Store) => void> {
  const { cardGroupActions, cardGroupStore, cardGroupTypeStore, cardStateStore, cardStore } = services
  const types = cardGroupTypeStore.scopedByEnabled(project, true)
  /** Those of an organisation hang on no board, but are listed with the top-level one. */
  const homeOf = ({ parent_id, type_id }: CardGroup) =>
    parent_id ?? (types.exists(type_id) ? project.top_level_card_id : null)
  const fresh = aside(cardGroupStore)
  const boards = boardIds.filter((id) => cardStore.exists(id))
  await goneOf(boards, (id) => fresh.loader().loadAllAvailableForCard({ id }))
  const unlisted = groups.filter(
    (group) =>
      boards.includes(homeOf(group)!) &&
      !fresh.exists(group.id) &&
      cardGroupStore.tryGet(group.id)?.is_archived === false,
  )
  const gone = await goneOf(unlisted, (group) => fresh.loader().loadByCard({ id: homeOf(group)! }, group.id))
  return (storeCards) => {
    for (const group of gone) if (cardGroupStore.exists(group.id)) cardGroupActions.forget(group)
    for (const group of cardGroupStore.upsertMany(fresh.query().toArray()))
      cardStateStore.createOrUpdateAliasFromGroup(group)
    storeCards()
  }
}

function aside<S extends AnyStore>(store: S): S {
  const instance = store.newInstance()
  instance.resetWithoutLocalStorage()
  return instance
}

/** Loads each; answers those that the server no longer knows. */
async function goneOf<Item>(items: Item[], load: (item: Item) => Promise<unknown>): Promise<Item[]> {
  const gone: Item[] = []
  const note = (item: Item) => (failure: LoadFailure) => {
    if (failure.status !== 404) throw failure
    gone.push(item)
  }
  await Promise.all(items.map((item) => load(item).catch(note(item))))
  return gone
}
