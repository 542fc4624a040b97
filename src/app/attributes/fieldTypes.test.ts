/*
 * Takes each registered field type through one life against a test server: the field is created,
 * given a value, read back, shown, filtered by and grouped by. A table of rows tells per type what
 * is written and what each step has to give. Two cards are compared throughout, one that receives
 * the values and one that stays blank, so that a filter matching too much is noticed as well. The
 * server side is completed first, then the client's stores are loaded, then the rows run one after
 * another on the same card.
 */
import 'fake-indexeddb/auto'
import { expect, it, vi } from 'vitest'
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { MenuItemSpec } from '@/app/common/menu'
import card from '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/activities'
import '@/app/cross-project-views'
import '@/app/main'
import '@/app/org'
import '@/app/project'
import { services, start } from '@/app/registry'
import '@/app/requests'
import '@/services'
import type { Attribute, Card, CardGroup, Id, Project, UserRef } from '@/services/records'
import { as, post, url } from '../../../server/testServer'
import { AttributeGroup } from './AttributeGroup'
import '.'

const {
  attributeRepr,
  attributeTypes,
  cardGroupStore,
  cardModelStore,
  cardStore,
  projectMemberStore,
  projectStore,
} = services

/** The labels under which the card with a value is found, and those for the card without one. */
type Found = [full: string, blank: string]

/**
 * What a row leaves out has a meaning too: without `held` nothing is written, `sent` and
 * `answered` fall back to `held`, and the remaining expectations fall back to empty texts.
 */
interface Row {
  options?: Record<string, unknown>
  /** A value as its widget hands it over. The server is sent the same and answers the same, unless told here. */
  held?: unknown
  sent?: unknown
  answered?: unknown
  /**
   * Icon and value of each widget, joined by blanks, with empty parts and a plain `true` left out.
   */
  shown?: string
  /** What is typed or picked in filters. */
  typed?: string | number | Date
  /**
   * Labels of the filter entries that find the card, in the order of the menu and joined by
   * commas.
   */
  filtered?: Found
  /**
   * Titles of the groups that hold the card. An empty text stands for no group as well as for a
   * group without a title.
   */
  grouped?: Found
}

/** Names, values and labels that try to be more than that. */
const bad = '<b> "two" } words'
/**
 * Spread first into the rows of types that hold plain text, so that each of them only names what
 * differs.
 */
const text: Row = { held: bad, typed: bad, filtered: ['Not empty, Value', 'Empty'] }

/**
 * A function, because the ids of the user and of the blank card are known only once the server has
 * made them. The keys have to match the registered types exactly. Those starting with "__" are
 * never created as fields, they are only read and shown.
 */
const makeRows = (ada: UserRef, blank: Card): Record<string, Row> => ({
  bool: { held: true, shown: 'check', filtered: ['Yes', 'No'], grouped: ['Yes', 'No'] },
  content: { ...text, shown: 'bi-text-left' },
  date: {
    held: { start: null, end: '2024-03-07' },
    shown: 'clock-o Mar 7, 2024',
    typed: new Date(2024, 2, 7),
    filtered: ['Past, Exact date', 'No date'],
  },
  files: {
    held: [{ name: 'a', url: 'https://files.test/a', mimetype: null }],
    answered: [{ id: -1, name: 'a', url: 'https://files.test/a', mimetype: null }],
    shown: 'paperclip 1',
  },
  group_type: { shown: bad, filtered: [`Any, ${bad}`, 'None'] },
  group_type_multiple_choice: { shown: bad, filtered: [`Any, ${bad}`, 'None'] },
  indicators: { held: [['bell', '#ff0000']], shown: 'bell' },
  labels: { held: [[bad, '#ff0000']], shown: bad },
  likes: {
    held: 1,
    answered: { total: 1, points: 1, likes: [ada], dislikes: [] },
    shown: 'thumbs-up 1',
  },
  location: { ...text, shown: `map-marker ${bad}` },
  members: {
    held: [ada],
    sent: [ada.id],
    shown: url + ada.avatar,
    filtered: ['@me, Ada Moreau', 'No one'],
    grouped: ['Ada Moreau', ''],
  },
  number: {
    held: '12.5',
    answered: 12.5,
    shown: '12.5',
    typed: 12.5,
    filtered: ['Equals, Less than or equal, Greater than or equal', 'No value'],
  },
  relationships: {
    held: [blank],
    sent: [blank.id],
    answered: [expect.objectContaining({ id: blank.id, title: 'Blank' })],
    shown: 'link Blank',
  },
  card: { options: { search: 'Blank' }, held: [blank.id, 'Blank'], sent: blank.id, shown: 'Blank' },
  choice: {
    options: { items: [bad, 'Other'] },
    held: [bad, bad],
    sent: bad,
    answered: [[bad, bad]],
    shown: bad,
    filtered: [bad, 'No value'],
    grouped: [bad, ''],
  },
  size: {
    held: ['XL', 'XL', '#5bb72c'],
    sent: 'XL',
    answered: 'XL',
    shown: 'XL',
    filtered: ['XL', 'Not set'],
    grouped: ['XL', ''],
  },
  text: { ...text, held: `${bad} [#ff0000]`, shown: bad },
  email: { ...text, shown: `envelope ${bad}` },
  url: {
    ...text,
    held: `${bad} javascript:alert(1)`,
    answered: [bad, 'javascript:alert(1)'],
    shown: `external-link ${bad}`,
  },
  phone: { ...text, shown: `phone ${bad}` },
  skype_username: { ...text, shown: `skype ${bad}` },
  time: {
    held: '25:30:00',
    shown: 'clock-o 25:30:00',
    typed: '25:30',
    filtered: ['Not empty, Value', 'Empty'],
  },
  encrypted_text: { held: 'a0b1', shown: 'lock' },
  separator: {},
  header: {},
  statictext: {},
  spacer: {},
  formula: {
    options: { query: '1 + 2' },
    answered: 3,
    shown: '3',
    typed: 3,
    filtered: ['Not empty, Value', 'Not empty, Value'],
  },
  remote_choice: {
    options: { url: 'https://source.test/list' },
    held: ['nl', 'Netherlands'],
    sent: 'nl',
    answered: [['nl', 'Netherlands']],
    shown: 'Netherlands',
    grouped: ['Netherlands', ''],
  },
  remote_value: {
    options: { url: 'https://source.test/list' },
    answered: { status: 'success', data: ['Rotterdam', 'Antwerp', 'Hamburg'] },
    shown: 'table',
  },
  remote_action_btn: {
    options: { url: 'https://source.test/scalar' },
    held: null,
    answered: { status: 'success', data: 42 },
  },
  __state__: { shown: 'Undecided' },
  __project__: { shown: bad },
})

/** The query terms of a filter menu, by label. */
function termsOf(type: string, project: Project, field: Attribute, typed: Row['typed']): [string, string][] {
  const terms: [string, string][] = []
  // Walks the menu and triggers each entry as a user would. The label of the outermost entry is
  // handed down, so a term from a submenu is listed under the entry that opened it.
  const run = (items: MenuItemSpec[], label?: string): void => {
    for (const item of items) {
      if (typeof item === 'string') continue
      const name = label ?? item.label ?? item.placeholder ?? ''
      // The callback adds terms without a label. Whatever was added since this count belongs to
      // the current entry and gets its name below, which works only because the entries call back
      // synchronously.
      const before = terms.length
      if (Array.isArray(item.submenu)) run(item.submenu as MenuItemSpec[], name)
      else if (item.datepicker) item.select(typed as Date)
      else if (item.input) (item.submit as (value: unknown) => void)(typed)
      else (item.action as (() => void) | undefined)?.()
      for (const term of terms.slice(before)) term[0] = name
    }
  }
  // A type without filters yields no terms, which later matches the default of two empty texts.
  const { getFilters } = attributeTypes.get(type) ?? {}
  run(getFilters?.(project, field, (term) => terms.push(['', term])) ?? [])
  return terms
}

it('takes every type of fields through its life', async () => {
  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  services.baseUrl.set(url)
  services.tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  start([card])
  const ask = await as('ada')
  // Throws on a refused request, with the request and the answer in the message, so that a failed
  // preparation is not mistaken for a wrong value further on.
  async function send<Answer>(method: string, path: string, body?: object): Promise<Answer> {
    const { status, data } = await ask(path, { method, body })
    if (status >= 400) throw new Error(`${method} ${path} ${JSON.stringify(body)}: ${JSON.stringify(data)}`)
    return data as Answer
  }

  const { id, username, display_name, avatar } = await send<UserRef>('GET', '/me')
  // The rows compare whole users, so just these four members are taken over from the answer.
  const ada = { id, username, display_name, avatar }
  const { id: projectId, top_level_card } = await send<Project>('POST', '/projects', { title: bad })
  const cardsPath = `/projects/${projectId}/cards`
  // Two lines in the title make two cards, and the answer is taken apart in that order.
  const children = { title: 'Full\nBlank', group_id: [], force_array: true }
  const [{ id: fullId }, blank] = await send<Card[]>('POST', `/cards/${top_level_card.id}/children`, children)
  const rows = makeRows(ada, blank)
  const typeNames = attributeTypes.getAll().map(({ name }) => name)
  // A type registered without a row, or a row without a type, fails here. Both lists are sorted
  // because their order does not matter.
  expect(Object.keys(rows).sort()).toEqual(typeNames.sort())

  // Each field is made as the menu for new fields makes it.
  const names = Object.keys(rows).filter((name) => !name.startsWith('__'))
  const attributes = names.map((name) => {
    const made = new AttributeGroup()._createAttributeObject(name)
    // The name contains a brace and a quote, as in `bool} or {"<b>`, so a query or markup that
    // takes it over unescaped goes wrong. Options of the row win over the defaults of the type.
    return { ...made, name: `${name}} or {"<b>`, options: { ...made.options, ...rows[name].options } }
  })
  const made = await send<Attribute[]>('POST', `/projects/${projectId}/attributes`, { attributes })
  // Fields that come with a group type get their value from a group the card belongs to. That is
  // why their rows show a title without having `held`. It has to happen before the cards are
  // fetched below.
  for (const { group_type_id: type_id } of made) {
    if (!type_id) continue
    const group = await send<CardGroup>('POST', `/cards/${top_level_card.id}/groups`, { type_id, title: bad })
    await send('POST', `/cards/${fullId}/add-to-group`, { group_id: [group.id], position: null })
  }

  const { project, board } = await projectStore.loader().loadBoard(projectId)
  cardStore.takeOver(await send<Card[]>('GET', cardsPath))
  projectMemberStore.updateMany(projectMemberStore.scopedByProject(project).query().toArray(), {
    role: { id: 1, name: bad },
  })
  const full = cardStore.get(fullId)
  const fields = cardModelStore.getCardAvailableAttributes(full)

  // Asks the server with one term at a time and notes which of the two cards came back. For
  // `bool`, "Yes" finds the full card and "No" the blank one, giving `['Yes', 'No']`.
  const foundBy = async (name: string, field: Attribute): Promise<Found> => {
    const found: [string[], string[]] = [[], []]
    for (const [label, term] of termsOf(name, project, field, rows[name].typed)) {
      const query = new URLSearchParams({ filter: term, only_ids: 'true' })
      const ids = await send<Id[]>('GET', `${cardsPath}?${query}`)
      if (ids.includes(fullId)) found[0].push(label)
      if (ids.includes(blank.id)) found[1].push(label)
    }
    return [found[0].join(', '), found[1].join(', ')]
  }

  const groupsOf = async (name: string, field: Attribute): Promise<Found> => {
    const store = cardGroupStore.newInstance()
    store.resetWithoutLocalStorage()
    const model = cardModelStore.getProjectModel(project)
    // Nothing is returned by a type that cannot group. Waiting for groups would then never end
    // well, so the store is read while empty and both texts stay empty.
    const stop = attributeTypes.get(name)?.fillCardGroupByStore?.(board, model, field, store)
    if (stop) await vi.waitUntil(() => store.count())
    stop?.()
    const groups = store.query().toArray() as DynamicGroup[]
    const titles = (id: Id) =>
      groups.filter((group) => group.getCardStore()?.exists(id)).map(({ title }) => title)
    return [titles(fullId).join(', '), titles(blank.id).join(', ')]
  }

  for (const [name, row] of Object.entries(rows)) {
    // For the names starting with "__", `indexOf` gives -1 and `made[-1]` is undefined, so the
    // field is described by hand. For the others this relies on the server answering in the order
    // of the request.
    const field = made[names.indexOf(name)] ?? { id: name, name, type: name }
    // Null counts as a value: `remote_action_btn` is written with it, while `formula`, which has
    // no `held`, is only read.
    if (row.held !== undefined) {
      // Soft expectations let the remaining types run after a mismatch, so one run lists all of
      // them. A refused write still ends the test.
      expect.soft(fields.formatValueToServer(field, row.held), `${name} sent`).toEqual(row.sent ?? row.held)
      await new Promise<void>((resolve, reject) =>
        fields.setObjAttribute(full, field, row.held, resolve, reject),
      )
    }
    const value = await new Promise((resolve) => fields.getObjAttributeValue(full, field, resolve))
    // A row with neither member, such as `header`, has to read as undefined.
    expect.soft(value, `${name} answered`).toEqual('answered' in row ? row.answered : row.held)
    // The widgets get a copy of the card that holds this field alone, with the value just read.
    const widgets = attributeRepr.getAttributeWidgets(field, { ...full, attributes: [{ ...field, value }] })
    const shown = widgets.map(({ icon, iconClass, value }) => [
      icon ?? iconClass,
      value === true ? null : value,
    ])
    expect.soft(shown.flat().filter(Boolean).join(' '), `${name} shown`).toBe(row.shown ?? '')
    expect.soft(await foundBy(name, field), `${name} filtered`).toEqual(row.filtered ?? ['', ''])
    expect.soft(await groupsOf(name, field), `${name} grouped`).toEqual(row.grouped ?? ['', ''])
  }
})
