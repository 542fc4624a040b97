import 'fake-indexeddb/auto'
import { expect, it, vi } from 'vitest'
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { MenuItemSpec } from '@/app/common/menu'
import card from '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/main'
import '@/app/org'
import '@/app/project'
import { replaceService, services, start, type ServiceName } from '@/app/registry'
import '@/services'
import type {
  Attribute,
  BoardPayload,
  Card,
  CardGroup,
  Id,
  Project,
  ProjectMember,
  UserRef,
} from '@/services/records'
import { Store } from '@/store'
import { as, post, url } from '../../../server/testServer'
import { AttributeGroup } from './AttributeGroup'
import '.'

/** The labels under which the card with a value is found, and those for the card without one. */
type Found = [full: string, blank: string]

interface Row {
  options?: Record<string, unknown>
  /** A value as its widget hands it over. The server is sent the same and answers the same, unless told here. */
  held?: unknown
  sent?: unknown
  answered?: unknown
  shown?: string
  /** What is typed or picked in filters. */
  typed?: string | number | Date
  filtered?: Found
  grouped?: Found
}

/** Names, values and labels that try to be more than that. */
const bad = '<b> "two" } words'
const text: Row = { held: bad, typed: bad, filtered: ['Not empty, Value', 'Empty'] }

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
  __state__: { shown: 'play In Progress' },
  __project__: { shown: bad },
})

/** The query terms of a filter menu, by label. */
function termsOf(type: string, project: Project, field: Attribute, typed: Row['typed']): [string, string][] {
  const terms: [string, string][] = []
  const run = (items: MenuItemSpec[], label?: string): void => {
    for (const item of items) {
      if (typeof item === 'string') continue
      const name = label ?? item.label ?? item.placeholder ?? ''
      const before = terms.length
      if (Array.isArray(item.submenu)) run(item.submenu as MenuItemSpec[], name)
      else if (item.datepicker) item.select(typed as Date)
      else if (item.input) (item.submit as (value: unknown) => void)(typed)
      else (item.action as (() => void) | undefined)?.()
      for (const term of terms.slice(before)) term[0] = name
    }
  }
  const { getFilters } = services.attributeTypes.get(type) ?? {}
  run(getFilters?.(project, field, (term) => terms.push(['', term])) ?? [])
  return terms
}

class Members extends Store<ProjectMember> {
  override typeName = 'projectMember'
  scopedByProject = () => this
}

it('takes every type of fields through its life', async () => {
  const ask = await as('ada')
  async function send<Answer>(method: string, path: string, body?: object): Promise<Answer> {
    const { status, data } = await ask(path, { method, body })
    if (status >= 400) throw new Error(`${method} ${path} ${JSON.stringify(body)}: ${JSON.stringify(data)}`)
    return data as Answer
  }
  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  services.baseUrl.set(url)
  services.tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)

  const { id, username, display_name, avatar } = await send<UserRef>('GET', '/me')
  const ada = { id, username, display_name, avatar }
  const { id: projectId, top_level_card: board } = await send<Project>('POST', '/projects', { title: bad })
  const children = { title: 'Full\nBlank', group_id: [], force_array: true }
  const [{ id: cardId }, blank] = await send<Card[]>('POST', `/cards/${board.id}/children`, children)
  const rows = makeRows(ada, blank)
  expect(Object.keys(rows).sort()).toEqual(
    services.attributeTypes
      .getAll()
      .map(({ name }) => name)
      .sort(),
  )

  // Each field is made as the menu for new fields makes it.
  const names = Object.keys(rows).filter((name) => !name.startsWith('__'))
  const attributes = names.map((name) => {
    const made = new AttributeGroup()._createAttributeObject(name)
    return { ...made, name: `${name}} or {"<b>`, options: { ...made.options, ...rows[name].options } }
  })
  const fields = await send<Attribute[]>('POST', `/projects/${projectId}/attributes`, { attributes })
  const fieldOf = new Map(names.map((name, index) => [name, fields[index]]))
  for (const name of ['__state__', '__project__']) fieldOf.set(name, { id: name, name, type: name } as never)

  const set = new AttributeGroup(fields)
  for (const [name, field] of fieldOf) {
    const { held, sent = held } = rows[name]
    if (field.group_type_id) {
      const group = { type_id: field.group_type_id, title: bad }
      const { id } = await send<CardGroup>('POST', `/cards/${board.id}/groups`, group)
      await send('POST', `/cards/${cardId}/add-to-group`, { group_id: [id], position: null })
    }
    if (held === undefined) continue
    const value = set.formatValueToServer(field, held)
    expect.soft(value, `${name} sent`).toEqual(sent)
    await send('POST', `/cards/${cardId}/attributes/${field.id}`, { value })
  }
  await send('PUT', `/cards/${cardId}`, { state: 'in_progress' })

  const project = await send<BoardPayload>('GET', `/projects/${projectId}/board`)
  const members = new Members()
  members.insert({ id: 1, user: ada, role: { id: 1, name: bad } })
  replaceService('projectMemberStore' as ServiceName, members as never)
  const {
    attributeRepr,
    attributeTypes,
    cardGroupStore,
    cardGroupTypeStore,
    cardModelStore,
    cardStore,
    projectStore,
  } = services
  start([card])
  projectStore.upsert(project)
  const model = cardModelStore.upsert(projectStore.getAsModel(project))
  cardGroupTypeStore.upsertMany(project.group_types)
  cardGroupStore.upsertMany(project.board_groups)
  cardStore.takeOver(await send<Card[]>('GET', `/projects/${projectId}/cards`))
  const full = cardStore.get(cardId)
  const cardFields = cardModelStore.getCardAvailableAttributes(full)

  const foundBy = async (name: string, field: Attribute): Promise<Found> => {
    const found: [string[], string[]] = [[], []]
    for (const [label, term] of termsOf(name, project, field, rows[name].typed)) {
      const query = new URLSearchParams({ filter: term, only_ids: 'true' })
      const ids = await send<number[]>('GET', `/projects/${projectId}/cards?${query}`)
      if (ids.includes(cardId as number)) found[0].push(label)
      if (ids.includes(blank.id as number)) found[1].push(label)
    }
    return [found[0].join(', '), found[1].join(', ')]
  }

  const groupsOf = async (name: string, field: Attribute): Promise<Found> => {
    const store = cardGroupStore.newInstance()
    store.resetWithoutLocalStorage()
    const stop = attributeTypes.get(name)?.fillCardGroupByStore?.(board, model, field, store)
    if (stop) await vi.waitUntil(() => store.count())
    stop?.()
    const groups = store.query().toArray() as DynamicGroup[]
    const titles = (id: Id) =>
      groups.filter((group) => group.getCardStore()?.exists(id)).map(({ title }) => title)
    return [titles(cardId).join(', '), titles(blank.id).join(', ')]
  }

  for (const [name, field] of fieldOf) {
    const row = rows[name]
    const value = await new Promise((resolve) => cardFields.getObjAttributeValue(full, field, resolve))
    expect.soft(value, `${name} answered`).toEqual('answered' in row ? row.answered : row.held)
    const shownCard = { ...full, attributes: [{ ...field, value }] }
    const widgets = attributeRepr.getAttributeWidgets(field, shownCard)
    const shown = widgets.map(({ icon, iconClass, value }) => [
      icon ?? iconClass,
      value === true ? null : value,
    ])
    expect.soft(shown.flat().filter(Boolean).join(' '), `${name} shown`).toBe(row.shown ?? '')
    expect.soft(await foundBy(name, field), `${name} filtered`).toEqual(row.filtered ?? ['', ''])
    expect.soft(await groupsOf(name, field), `${name} grouped`).toEqual(row.grouped ?? ['', ''])
  }
})
