import { makeTurns } from '@/app/common/records/makeTurns'
import { countAsWriting } from '@/app/common/records/underWay'
import { promised, type OnRefused } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { isEqual } from '@/store'
import {
  fieldsOf,
  originOf,
  refused,
  showDrop,
  showFields,
  writesOf,
  type BoardDrop,
  type Write,
} from './dropChanges'

/** Places count from what the drops before have left. */
const inTurn = makeTurns()

/** What shows of a card until the server has answered everything. */
interface Shown {
  show: () => () => void
}

/**
 * Shows a card where it was dropped, and writes that as soon as the drops before it are settled. When the server refuses
 * one of the requests, what the others have changed is taken back.
 */
export function dropCard(drop: BoardDrop): Promise<void> {
  const { card } = drop
  const asLifted = { ...card, groups: card.groups.map((held) => ({ ...held })) }
  const shown: Shown = { show: () => showDrop(drop) }
  const hide = services.cardWriter.showAhead(card, () => shown.show())
  const written = inTurn(() => {
    // Its board may have been closed meanwhile, and opened again.
    drop.card = services.cardStore.tryGet(card.id) ?? asLifted
    return writeDrop(drop, shown)
  }).finally(hide)
  countAsWriting(written)
  return written
}

/** Whether the server has taken it. The user has heard of a refusal. */
const isTaken = (write: Write): Promise<boolean> =>
  promised((done, failed) => {
    const tell: OnRefused = (failure) => {
      if (failure) failure.isTextless = true
      failed(failure)
    }
    services.cardWriter.beneath(() => write(done, tell))
  }).then(
    () => true,
    () => false,
  )

async function writeDrop(drop: BoardDrop, shown: Shown): Promise<void> {
  const { card } = drop
  const [before, writes] = services.cardWriter.beneath(() => {
    drop.from = originOf(drop)
    const groups = card.groups.map((held) => ({ ...held }))
    return [{ attributes: card.attributes, groups }, writesOf(drop)]
  })
  for (const write of writes) {
    if (!(await isTaken(write))) return takeBack(drop, before, shown)
  }
}

type Former = Pick<Card, 'attributes' | 'groups'>

async function takeBack(drop: BoardDrop, before: Former, shown: Shown): Promise<void> {
  const { card } = drop
  const ids = fieldsOf(drop)
  refused.set(card, drop)
  shown.show = () => showFields(card, ids, before.attributes)
  const writes = services.cardWriter.beneath(() => groupsBack(drop, before))
  for (const write of writes) await isTaken(write)
  for (const id of ids) await giveBack(card, id, before)
}

/** What brings the card back into the groups that it has left. */
function groupsBack({ card, levels }: BoardDrop, before: Former): Write[] {
  const { cardActions, cardGroupStore } = services
  return levels.flatMap((level) => {
    const type = level.getGroupType(true)
    const missing = (groups: Card['groups'], others: Card['groups']) =>
      groups.find(({ id, type_id }) => type_id === type?.id && !others.some((other) => other.id === id))
    const [left, entered] = [missing(before.groups, card.groups), missing(card.groups, before.groups)]
    const [home, away] = [left, entered].map((held) => held && cardGroupStore.tryGet(held.id))
    if (home && away) return (...ended) => cardActions.switchGroup(card, away, home, left!.position, ...ended)
    if (home) return (...ended) => cardActions.addToGroup(card, home, left!.position, ...ended)
    return away ? (...ended) => cardActions.removeFromGroup(card, away, ...ended) : []
  })
}

/** Gives a field its former value, unless somebody else has changed it since. */
async function giveBack(card: Card, id: unknown, before: Former): Promise<void> {
  const { cardModelStore, cardWriter } = services
  const valueIn = ({ attributes }: Former) => attributes.find((entry) => entry.id === id)?.value
  const [former, given] = [valueIn(before), cardWriter.beneath(() => valueIn(card))]
  if (isEqual(former, given)) return
  const found = await cardWriter.find(card).catch(() => null)
  if (!found || !isEqual(valueIn(found), given)) return
  const fields = cardModelStore.getCardAvailableAttributes(card)
  const field = fields.get(id as number)!
  await isTaken((...ended) =>
    former == null
      ? fields.clearObjAttribute(card, field, ...ended)
      : fields.setObjAttribute(card, field, former, ...ended),
  )
}
