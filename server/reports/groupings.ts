import { valuesOf } from '../cards/rules/queries.ts'
import { builtinStates } from '../cards/rules/states.ts'
import { sourceOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredGroup } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { labelsOf } from '../search/labels.ts'
import { type Source, typesNamed } from './source.ts'

export interface Grouping {
  /** Labels that stand even without a card, in their order. */
  fixed?: string[]
  labelsOf: (card: StoredCard) => string[]
}

/** The groups of the contexts that an option names, as their boards order them. */
export function groupsOf(source: Source, context: unknown): StoredGroup[] {
  const types = typesNamed(db.groupTypes.all(), context, source).map(({ id }) => id)
  const isHere = ({ parent_id }: StoredGroup) =>
    !parent_id || source.projects.some(({ id }) => id === db.cards.get(parent_id)?.project_id)
  return db.groups
    .where((group) => types.includes(Number(group.type_id)) && !group.is_archived && isHere(group))
    .sort((a, b) => Number(a.type_id) - Number(b.type_id) || a.position - b.position)
}

export const titlesOf = (groups: StoredGroup[]): string[] => [...new Set(groups.map(({ title }) => title))]

export const byGroups = (groups: StoredGroup[]): Required<Grouping> => ({
  fixed: titlesOf(groups),
  labelsOf: (card) => titlesOf(groups.filter((group) => card.groups.some(({ id }) => id === group.id))),
})

export const byFields = (test: (field: { id: number; name: string; type: string }) => boolean): Grouping => ({
  labelsOf: (card) => valuesOf(card).filter(test).flatMap(labelsOf),
})

export const byState: Grouping = {
  labelsOf: ({ state }) => builtinStates.filter(({ id }) => id === state).map(({ label }) => label),
}

/** A name may be that of a context in one workspace, and of a field in another. */
function byName(source: Source, name: string): Grouping {
  const isContext = db.groupTypes.first(
    (type) => type.name === name && source.projects.some(({ id }) => type.used_by.includes(id)),
  )
  const groups = byGroups(isContext ? groupsOf(source, { name }) : [])
  const fields = byFields((field) => field.name === name)
  return { fixed: groups.fixed, labelsOf: (card) => [...groups.labelsOf(card), ...fields.labelsOf(card)] }
}

export function readGrouping(source: Source, text: string): Grouping {
  const [, kind, key] = /^(\w+):?(.*)$/s.exec(text) ?? []
  if (kind === 'state') return byState
  if (kind === 'name') return byName(source, key)
  if (kind === 'group_type') return byGroups(groupsOf(source, key))
  if (kind === 'attribute') return byFields(({ id }) => id === Number(key))
  if (kind !== 'models') throw badRequest(`Cards cannot be grouped by “${text}”`)
  return { labelsOf: (card) => [db.models.get(sourceOf(card).model_id)?.name ?? []].flat() }
}

/** A card stands under each of its labels; those without any come last, if `rest` names a place for them. */
export function split(cards: StoredCard[], grouping: Grouping, rest?: string): [string, StoredCard[]][] {
  const parts = new Map((grouping.fixed ?? []).map((label) => [label, [] as StoredCard[]]))
  const others: StoredCard[] = []
  for (const card of cards) {
    const labels = new Set(grouping.labelsOf(card))
    if (!labels.size) others.push(card)
    for (const label of labels) if (!parts.get(label)?.push(card)) parts.set(label, [card])
  }
  const found = [...parts]
  if (!grouping.fixed?.length) found.sort(([, a], [, b]) => b.length - a.length)
  return rest && others.length ? [...found, [rest, others]] : found
}
