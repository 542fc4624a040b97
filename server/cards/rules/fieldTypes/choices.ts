/*
 * Defines the field types whose values are picked from choices or are texts with a colour. Their
 * read takes one sent item, checks it against what is offered (for indicators and labels only its
 * form) and returns what is kept. All but size have an itemKey and so are kept as lists; size is
 * one plain value. Importing a cell can widen the choices of the field itself.
 */
import { sizes, type Attribute } from '../../../../src/services/records.ts'
import { db, type StoredProject } from '../../../db.ts'
import { badRequest } from '../../../refusal.ts'
import { remoteChoices } from '../remote.ts'
import type { FieldType } from './fieldType.ts'
import { address, flag } from './options.ts'

function oneOf(sent: unknown, possible: readonly unknown[]): unknown {
  // The comparison is strict: the text “1” does not match a choice that is the number 1.
  if (!possible.includes(sent)) throw badRequest(`“${String(sent)}” is not among the choices`)
  return sent
}

const first = ([value]: unknown[]) => value
const asPairs = (values: readonly unknown[]) => values.map((value) => [value, value])

const itemsOf = (field: Attribute): string[] =>
  field.is_from_integration
    ? ['Open', 'Merged', 'Closed']
    : ((field.options?.items as string[] | undefined) ?? [])

const multi = flag('multi', 'Several choices are possible')

/** Answered as [value, label]. */
const picked = {
  groupable: true,
  itemKey: (item: unknown) => item,
  isSingle: ({ options }) => !options?.multi,
  labels: (choices: [unknown, unknown][]) => choices.map(([, label]) => String(label)),
} satisfies FieldType

export const choice: FieldType = {
  ...picked,
  options: [
    {
      name: 'items',
      title: 'Choices',
      description: 'One per line',
      widget: 'array',
      widget_options: {},
      required: true,
    },
    multi,
  ],
  read: (sent, { field }) => oneOf(sent, itemsOf(field)),
  answer: asPairs,
  choices: (field) => asPairs(itemsOf(field)),
  /** What the field doesn't offer yet becomes one of its choices. */
  fromCell(text, { field, items }) {
    const chosen = field.options?.multi ? items : [text]
    // Changes the field itself, so that read, which looks at the same items, accepts the new
    // choice afterwards. With items A and B, a cell holding B and C leaves A, B, C; the Set drops
    // the second B.
    field.options = { ...field.options, items: [...new Set([...itemsOf(field), ...chosen])] }
    return chosen
  },
}

export const remoteChoice: FieldType = {
  ...picked,
  options: [address, multi],
  read: (sent) => oneOf(sent, remoteChoices.map(first)),
  // The result follows the order of remoteChoices, not the order in which values were kept, and a
  // kept value that is no longer offered drops out.
  answer: (kept: unknown[]) => remoteChoices.filter(([value]) => kept.includes(value)),
  choices: () => remoteChoices,
}

export const size: FieldType = {
  groupable: true,
  read: (sent) => oneOf(sent, sizes),
  choices: () => asPairs(sizes),
}

/** Items are sent and kept as [text, colour]. */
export const indicators: FieldType = {
  read(sent) {
    const [first, ...rest] = Array.isArray(sent) ? (sent as unknown[]) : [sent]
    if (typeof first !== 'string' || !first.trim()) throw badRequest('A text is needed')
    // A missing colour becomes null: “Late” and [“Late”] both give [“Late”, null]. Further
    // elements stay behind the colour.
    return [first, rest[0] ?? null, ...rest.slice(1)]
  },
  itemKey: first,
  // [“Late”, “red”] is one item, while [[“Late”, “red”], [“New”, null]] is a list of two. A plain
  // list of texts would be taken for one item, hence the pairs that fromCell builds.
  isItem: ([text]) => typeof text === 'string',
  fromCell: (_text, { items }) => items.map((item) => [item, null]),
}

export const labels: FieldType = {
  ...indicators,
  groupable: true,
  choices: (field, project) => labelsIn(project, field),
}

/** The labels that other cards of the project carry already. */
function labelsIn(project: StoredProject, field: Attribute): unknown[] {
  // Keyed by text, so a label used in two colours is offered once: in the place where it was first
  // met, with the colour met last.
  const used = new Map<unknown, unknown>()
  for (const card of db.cards.where(({ project_id }) => project_id === project.id)) {
    const labels = card.attributes.find(({ id }) => id === field.id)?.value as unknown[][] | undefined
    for (const label of labels ?? []) used.set(label[0], label)
  }
  return [...used.values()]
}
