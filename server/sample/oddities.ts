/*
 * Builds one workspace full of awkward data: strange field names, broken formulas, odd links,
 * views in old shapes, an overfull column and unusual recurrences. addOddities creates the project
 * and its columns, then hands the project to the three helpers. Values are matched to fields by
 * name, so a field has to be added before the card that fills it. The log type 'Time spent' must
 * already be in the database.
 */
import type { Attribute } from '../../src/services/records.ts'
import { remove } from '../cards/rules/changes.ts'
import { addContext } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredProject } from '../db.ts'
import { createProject } from '../projects/create.ts'
import { createForm } from '../projects/requestForms.ts'
import { addCardType, addField, addLink, addRecurring, log, tell } from './cardsTools.ts'
import { day, daysAgo } from './days.ts'
import type { Sample } from './index.ts'
import { addView } from './views.ts'
import { addMembers } from './workspaces.ts'

/** Fields with awkward names, faulty settings, or a source that misbehaves. */
function addOddFields(project: StoredProject): void {
  // The fields hang on a card type of their own, so the workspace's other cards are spared them.
  const type = addCardType('Odd fields', [project])
  const add = (kind: Attribute['type'], name: string, options = {}, more = {}) =>
    addField(type, kind, name, options, more)
  // Markup, a closing brace and quotes are part of the names. The card below must repeat them
  // letter for letter, as its values are keyed by field name.
  add('choice', 'Delivers <b>how</b> }?', { items: ['By "express"', 'By ship', 'By rail'], multi: true })
  add('choice', 'Open order', {}, { is_from_integration: true })
  add('card', 'Broken search', { search: '{Owner' })
  // Elsewhere a context has this name.
  add('text', 'team')
  // The four sources differ only in the last part of their address, one for each way of answering.
  for (const source of ['list', 'dictionary', 'failing', 'slow']) {
    add('remote_value', `Stock (${source})`, { url: `https://data.example.com/${source}` })
  }
  add('formula', 'Day of the last look', { query: '{updated at}' })
  // The query ends on an operator with nothing to its right, so it cannot be a complete
  // expression.
  add('formula', 'Faulty formula', { query: '{team} * ' })
  tell(topCardOf(project), {
    title: 'Fields that misbehave',
    type,
    values: { 'Delivers <b>how</b> }?': ['By rail', 'By "express"'], 'Open order': 'Open' },
  })
}

/** Links that lead nowhere, in a circle, or to a closed door. */
function addOddLinks({ people: { ada, nora } }: Sample, project: StoredProject): void {
  const board = topCardOf(project)
  const gone = tell(board, { title: 'Leaflet for the trade fair' })
  // The link is made while the card still exists; removing the card afterwards leaves the link
  // without a target.
  addLink(board, gone, { by: ada })
  remove(gone)

  const circle = tell(board, { title: 'A board that holds itself', more: { board_created: true } })
  // Source and target are the same card, so anything that follows links from here comes straight
  // back.
  addLink(circle, circle, { by: ada })

  // Nora owns this project and no members are added to it here, yet Ada's link on the shared board
  // points to a card inside it.
  const talks = createProject(nora, { title: 'Contract talks', owner: { type: 'user', id: nora.id } })
  addLink(board, tell(topCardOf(talks), { title: 'Offer from Harbour Press', by: nora }), { by: ada })
}

/** Views as earlier versions of the application kept them. */
function addOldViews({ people: { ada } }: Sample, project: StoredProject, contextId: number | null): void {
  // These two name their grouping in single fields, group_type_id and group_by_attribute_id, where
  // the board view in addOddities uses a group_by list.
  addView(ada, project, { name: 'Old checklist', mode: 'checklist', group_type_id: contextId })
  addView(ada, project, { name: 'Old list', mode: 'list', group_by_attribute_id: -1 })
  // Shared by the first three widgets. The third states its own options after the spread, so its
  // division by zero replaces this query.
  const count = { chart: 'query', options: { query: 'count()' } }
  const widgets = [
    { ...count, title: 'Placed the old way', position: { left: 3, top: 0, width: 5, height: 2 } },
    { ...count, title: 'Not placed yet', position: null },
    { ...count, title: 'Cannot be computed', options: { query: 'count() / 0' }, position: null },
    { chart: 'states', options: {}, position: null },
    { chart: 'burn_up', title: 'No longer offered', options: {}, position: null },
  ]
  addView(ada, project, { name: 'Old dashboard', mode: 'report', mode_options: { widgets } })
}

/** What no tidy team has on its boards, and the application must cope with all the same. */
export function addOddities(sample: Sample): void {
  const { ada, ben, chiara } = sample.people
  const project = createProject(ada, {
    title: 'Odds and ends',
    owner: { type: 'org', id: sample.orgs.acme.id },
    color: '#8a8f98',
    last_activity_at: daysAgo(12),
    guide: 'Everything here is awkward on purpose.',
  })
  // Ben and Chiara join as collaborators; Chiara also writes the logs further down.
  addMembers(project, 'Collaborator', ben, chiara)
  const board = topCardOf(project)
  // The groups come back in the order of the list; 'Empty' is left out of the destructuring
  // because no card goes there.
  const [crowded, grey] = addContext(
    project,
    { name: 'Status', singular_name: 'column', plural_name: 'columns' },
    [
      { title: 'Over its limit', color: '#d99a2b', max_cards_limit: 1 },
      { title: 'Neither light nor dark', color: '#8a8f98' },
      'Empty',
    ],
  )
  addField(project, 'members', 'Owner')
  addField(project, 'date', 'Due date')
  const black = addCardType('Black', [project], { card_color: '#14181d', indicator: 'flag' })
  // Together with the next card this puts two cards in a column whose limit is one. The due date
  // lies three days back.
  tell(board, { title: 'A black tile', through: [crowded], type: black, values: { 'Due date': day(-3) } })
  // Repeating four letters 30 times gives 120 characters without a place to break the line.
  tell(board, { title: `One long word: ${'lamp'.repeat(30)}`, through: [crowded] })

  // Fourteen minutes apart they show as one line, sixteen minutes apart as two.
  const logged = tell(board, { title: 'Logs in quick succession', through: [grey] })
  const time = db.logTypes.first(({ name }) => name === 'Time spent')!
  // Changes the stored log type in place, so that this project counts among its users before the
  // first log is written.
  time.used_by.push(project.id)
  // The ages are in days: 4, then 4 - 14/1440, then 4 - 30/1440. The gaps are therefore 14 and 16
  // minutes, one on each side of the limit named above.
  for (const minutes of [0, 14, 30]) log(logged, chiara, 4 - minutes / 24 / 60, time, { Hours: '0:45' })

  addOddFields(project)
  addOddLinks(sample, project)
  // Five months of the year have no 31st, so the rule meets months without its day.
  addRecurring(board, 'On a day that few months have', {
    recurrence: 'monthly:31',
    recurring_time: '06:00:00',
  })
  addRecurring(board, 'At no time of day', { recurrence: 'daily', recurring_time: null })
  createForm(project, {
    name: 'Ask "us" anything }',
    public_permission: 1,
    request_page: false,
    fields: [{ type: 'title', label: 'Your question', required: true }],
  })

  addView(ada, project, {
    name: 'Board',
    mode: 'kanban',
    group_by: [{ type: 'group_type', id: Number(grey.type_id) }],
    mode_options: { showUngroupedCards: true, showProgress: true },
  })
  // Passes the id of the Status context, which every group made from it carries as type_id.
  addOldViews(sample, project, grey.type_id)
}
