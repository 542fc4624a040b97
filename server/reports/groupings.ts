import { isBackgroundDark } from '../../src/app/common/colors/colors.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { valuesFor } from '../cards/rules/queries.ts'
import { builtinStates } from '../cards/rules/states.ts'
import { sourceOf } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredGroup } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { labelsOf } from '../search/labels.ts'
import { colors } from './answers.ts'
import { type Source, typesNamed } from './source.ts'

export interface Grouping {
  /** Labels that stand even without a card, in their order. */
  fixed?: string[]
  labelsOf: (card: StoredCard) => string[]
  colorOf?: (label: string) => string | undefined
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

/** The colours that the groups have on the board, if they tell them apart on a white page. */
export function colorsOf(groups: StoredGroup[]): Required<Grouping>['colorOf'] {
  const own = new Map(groups.map(({ title, color }) => [title, color || undefined]))
  const telling = new Set([...own.values()].filter((color) => color && isBackgroundDark(color)))
  return (title) => (telling.size === own.size ? own.get(title) : undefined)
}

export const byGroups = (groups: StoredGroup[]): Required<Grouping> => ({
  fixed: titlesOf(groups),
  colorOf: colorsOf(groups),
  labelsOf: (card) => titlesOf(groups.filter((group) => card.groups.some(({ id }) => id === group.id))),
})

export const byFields = (
  { user }: Source,
  test: (field: { id: number; name: string; type: string }) => boolean,
): Grouping => ({
  labelsOf: (card) => valuesFor(user)(card).filter(test).flatMap(labelsOf),
})

const stateColors = {
  undecided: colors.blue,
  dropped: colors.grey,
  accepted: colors.violet,
  in_progress: colors.amber,
  waiting: colors.red,
  completed: colors.green,
  closed: colors.teal,
}

export const byState: Grouping = {
  colorOf: (name) => stateColors[builtinStates.find(({ label }) => label === name)!.id],
  labelsOf: ({ state }) => builtinStates.filter(({ id }) => id === state).map(({ label }) => label),
}

/** A name may be that of a context in one workspace, and of a field in another. */
function byName(source: Source, name: string): Grouping {
  const isContext = db.groupTypes.first(
    (type) => type.name === name && source.projects.some(({ id }) => type.used_by.includes(id)),
  )
  const groups = byGroups(isContext ? groupsOf(source, { name }) : [])
  const fields = byFields(source, (field) => field.name === name)
  return { ...groups, labelsOf: (card) => [...groups.labelsOf(card), ...fields.labelsOf(card)] }
}

/** Some fields, such as labels, hold their values as groups of a context of their own. */
function byField(source: Source, id: number): Grouping {
  const context = db.groupTypes.first(({ attribute_id }) => attribute_id === id)
  if (context) return byGroups(groupsOf(source, context.id))
  const { labelsOf } = byFields(source, (field) => field.id === id)
  const isYesNo = source.projects
    .flatMap(projectFields)
    .some((field) => field.id === id && field.type === 'bool')
  // As on boards, whoever has not said yes says no.
  return { labelsOf: (card) => (isYesNo && !labelsOf(card).length ? ['No'] : labelsOf(card)) }
}

export function readGrouping(source: Source, text: string): Grouping {
  const [, kind, key] = /^(\w+):?(.*)$/s.exec(text) ?? []
  if (kind === 'state') return byState
  if (kind === 'name') return byName(source, key)
  if (kind === 'group_type') return byGroups(groupsOf(source, key))
  if (kind === 'attribute') return byField(source, Number(key))
  if (kind !== 'models') throw badRequest(`Cards cannot be grouped by “${text}”`)
  return { labelsOf: (card) => [db.models.get(sourceOf(card).model_id)?.name ?? []].flat() }
}

export interface Part {
  label: string
  cards: StoredCard[]
  color?: string
}

/** A card stands under each of its labels; those without any come last, if `rest` names a place for them. */
export function split(cards: StoredCard[], grouping: Grouping, rest?: string): Part[] {
  const parts = new Map((grouping.fixed ?? []).map((label) => [label, [] as StoredCard[]]))
  const others: StoredCard[] = []
  for (const card of cards) {
    const labels = new Set(grouping.labelsOf(card))
    if (!labels.size) others.push(card)
    for (const label of labels) if (!parts.get(label)?.push(card)) parts.set(label, [card])
  }
  const found = [...parts].map(([label, held]) => ({ label, cards: held, color: grouping.colorOf?.(label) }))
  if (!grouping.fixed?.length) found.sort((a, b) => b.cards.length - a.cards.length)
  return rest && others.length ? [...found, { label: rest, cards: others, color: colors.faint }] : found
}
