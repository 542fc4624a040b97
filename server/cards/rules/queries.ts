import type { FieldValue } from '../../../src/services/records.ts'
import { db, utcText, type StoredCard, type StoredUser } from '../../db.ts'
import { badRequest } from '../../refusal.ts'
import { canOpenProject, isInsider } from '../../rights.ts'
import { userRef } from '../../user/users.ts'
import { readFilter } from '../../vql/filter.ts'
import { readFormula, type Result } from '../../vql/formula.ts'
import { QueryError } from '../../vql/reader.ts'
import type { Asker, FieldValue as Value, Subject } from '../../vql/subject.ts'
import { answerValue } from './fieldValues.ts'
import { fieldsOf } from './fields.ts'
import { mentionedIn } from './mentions.ts'
import { childrenOf, isLive, projectOf, sourceOf } from './tree.ts'

const people = (id: number | null | undefined) => {
  const user = db.users.get(id)
  return user ? [userRef(user)] : []
}

/** The built-in fields, under their names without blanks. */
const builtins: Record<string, (card: StoredCard) => Omit<Value, 'name'>> = {
  archived: (card) => ({ type: 'bool', value: card.is_archived }),
  createdat: (card) => ({ type: 'date', value: utcText(card.created_at) }),
  createdby: (card) => ({ type: 'members', value: people(card.created_by?.id) }),
  form: (card) => ({ type: 'text', value: db.requestForms.get(card.from_request?.form_id)?.name }),
  parent: (card) => ({ type: 'card', value: card.parent_id === null ? null : [card.parent_id] }),
  project: (card) => ({ type: 'text', value: projectOf(card).title }),
  shared: (card) => ({ type: 'bool', value: !!card.share_token }),
  state: (card) => ({ type: 'choice', value: [card.state, ...(card.finished ? ['done', 'finished'] : [])] }),
  team: (card) => {
    const { owner } = projectOf(card)
    return { type: 'text', value: owner.type === 'org' ? db.orgs.get(owner.id)?.name : null }
  },
  title: (card) => ({ type: 'text', value: card.title }),
  type: (card) => ({ type: 'choice', value: db.models.get(sourceOf(card).model_id)?.name }),
  updatedat: (card) => ({ type: 'date', value: utcText(card.updated_at) }),
}

/** The card as query text sees it; what takes time is worked out when a query asks for it. */
function subjectOf(card: StoredCard, read = valuesOf): Subject {
  let fields: FieldValue[] | undefined
  return {
    source: sourceOf(card),
    title: card.title,
    get groups() {
      return card.groups.flatMap(({ id }) => {
        const group = db.groups.get(id)
        return group ? { title: group.title, context: db.groupTypes.get(group.type_id)?.name ?? '' } : []
      })
    },
    get fields() {
      return (fields ??= read(card))
    },
    builtin: (name) => (Object.hasOwn(builtins, name) ? { name, ...builtins[name](card) } : undefined),
    mentioned: () =>
      db.stream
        .where((item) => item.stream_type === 'comment' && item.card_id === card.id)
        .flatMap((item) => mentionedIn((item as { message: string }).message, projectOf(card)))
        .map(userRef),
    followedBy: ({ id }) =>
      db.cardSubscriptions.first(({ card_id, user_id }) => card_id === card.id && user_id === id) !==
      undefined,
    roleOf: ({ id }) => {
      const isMember = (member: { project_id: number; user_id: number | null }) =>
        member.project_id === card.project_id && member.user_id === id
      return db.roles.get(db.projectMembers.first(isMember)?.role_id)?.name ?? null
    },
  }
}

/** The card's field values as readers see them, with those that formulas give from what `read` finds. */
export function valuesOf(card: StoredCard, read = valuesOf): FieldValue[] {
  const source = sourceOf(card)
  const fields = fieldsOf(source)
  const held = source.attributes
    .filter((value) => fields.some(({ id }) => id === value.id))
    .map(({ id, name, type, value }) => ({ id, name, type, value: answerValue(type, value, source) }))
  const computed = fields
    .filter(({ type }) => type === 'formula')
    .map(({ id, name, type, options }) => ({
      id,
      name,
      type,
      get value() {
        return formulaValue(source, (options?.query as string | undefined) ?? '', read)
      },
    }))
  return [...held, ...computed]
}

/** Who may not open the card behind a link sees its title, and nothing that it holds. */
export function canRead(reader: StoredUser | null, card: StoredCard): boolean {
  const source = sourceOf(card)
  return source.project_id === card.project_id || canOpenProject(reader, projectOf(source))
}

/** `valuesOf` for one reader. The formulas of strangers know no more than they do. */
export function valuesFor(reader: StoredUser | null): (card: StoredCard) => FieldValue[] {
  const read = (card: StoredCard): FieldValue[] => {
    if (!canRead(reader, card)) return []
    const source = sourceOf(card)
    return isInsider(reader, projectOf(source))
      ? valuesOf(card)
      : valuesOf(card, read).flatMap(forStranger(reader, source))
  }
  return read
}

/** Without the titles of cards in workspaces that are closed to the reader, and the address of who sent a request. */
const forStranger =
  (reader: StoredUser | null, { project_id, sender_email, sender_field_id }: StoredCard) =>
  (entry: FieldValue): FieldValue[] => {
    const isOpen = (id: number) => {
      const linked = db.cards.get(id)
      return linked?.project_id === project_id || (!!linked && canOpenProject(reader, projectOf(linked)))
    }
    if (entry.type === 'card') return isOpen((entry.value as [number])[0]) ? [entry] : []
    if (entry.type === 'relationships') {
      const value = (entry.value as { id: number }[]).filter(({ id }) => isOpen(id))
      return value.length ? [{ ...entry, value }] : []
    }
    const isAddress = entry.id === sender_field_id || (!!sender_email && entry.value === sender_email)
    return isAddress ? [] : [entry]
  }

/** Formulas under way, by card: one that asks for itself would never end. */
const underWay = new Set<string>()

function formulaValue(card: StoredCard, query: string, read: typeof valuesOf): Result {
  const key = `${card.id} ${query}`
  if (underWay.has(key)) return '[ERROR: this formula needs its own result]'
  underWay.add(key)
  try {
    return readFormula(query, { me: null, now: new Date() })(scopeOf(card, read))
  } catch (error) {
    if (error instanceof QueryError) return `[ERROR: ${error.message}]`
    throw error
  } finally {
    underWay.delete(key)
  }
}

/** On a card, formulas add up the cards below it. */
const scopeOf = (card: StoredCard, read = valuesOf) => ({
  card: subjectOf(card, read),
  get cards() {
    return childrenOf(card)
      .filter(isLive)
      .map((child) => subjectOf(child, read))
  },
})

const askedBy = (user: StoredUser | null): Asker => ({ me: user && userRef(user), now: new Date() })

/** Query text that makes no sense is answered with its reason. */
function readable<Answer>(read: () => Answer): Answer {
  try {
    return read()
  } catch (error) {
    throw error instanceof QueryError ? badRequest(error.message) : error
  }
}

/** The cards that a filter lets through; an empty one lets all through. */
export function filterCards(
  cards: StoredCard[],
  filter: string | null,
  user: StoredUser | null,
): StoredCard[] {
  if (!filter?.trim()) return cards
  return readable(() => {
    const test = readFilter(filter, askedBy(user))
    const read = valuesFor(user)
    return cards.filter((card) => test(subjectOf(card, read)))
  })
}

/** What a formula gives for one card, or (without a card) over many. */
export function compute(
  formula: string,
  { card, cards }: { card?: StoredCard; cards?: StoredCard[] },
  user: StoredUser | null,
): Result {
  const read = valuesFor(user)
  const found = () => (cards ?? []).map((one) => subjectOf(one, read))
  return readable(() =>
    readFormula(formula, askedBy(user))(card ? scopeOf(card, read) : { card: null, cards: found() }),
  )
}
