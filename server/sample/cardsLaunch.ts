/*
 * Builds the launch project, the fullest of the samples, in an order where each step needs the
 * ones before it. Contexts, fields and card types are created first and kept in local constants;
 * cards are then told with those groups, types and field names. The Halo page comes before the
 * other cards and gets comments, history, time logs and a reminder. Two generated series follow,
 * whose ages, dates and hours are computed from the list index, so moving an entry changes its
 * data. Finally the shared handles travel in a Places object to the helpers for sub-boards and
 * suppliers.
 */
import { readFileSync } from 'node:fs'
import type { Attribute } from '../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup, type StoredModel } from '../db.ts'
import { coverUrl, storeFile } from '../files/files.ts'
import { archive } from '../cards/rules/changes.ts'
import { addContext } from '../cards/rules/groups.ts'
import { cardRef } from '../cards/rules/journal.ts'
import { join } from '../cards/rules/membership.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { coverPicture } from '../files/pictures.ts'
import { createForm } from '../projects/requestForms.ts'
import {
  addCardType,
  addChoices,
  addField,
  addLink,
  addRecurring,
  comment,
  happened,
  log,
  type Story,
  tell,
} from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'
import { deep, pale } from './palette.ts'

/**
 * Carries what addLaunchCards has already created and the two helpers below need: the main board,
 * the Halo page, the task type, and just those status columns and teams that the helpers put cards
 * into.
 */
interface Places {
  board: StoredCard
  page: StoredCard
  task: StoredModel
  columns: Record<'todo' | 'doing' | 'done', StoredGroup>
  teams: Record<'design' | 'photo' | 'purchasing', StoredGroup>
}

/** Boards below the main one, links, and cards that are out of sight. */
function addBoards({ people, projects }: Sample, { board, page, task, columns, teams }: Places): void {
  const { ada, ben, chiara, farid } = people
  const { todo, doing, done } = columns
  // The returned card serves as the parent of later tell calls, which makes it a board of its own.
  // Cards used as parents in this way are created with board_created: true.
  const shoot = tell(board, {
    title: 'Photo shoot in the old mill',
    by: chiara,
    type: task,
    through: [todo, doing],
    groups: [teams.photo],
    values: { Owner: [chiara.id], 'Due date': { start: day(2), end: day(6) } },
    more: { board_created: true, board_bgcolor: '#f3efe6' },
  })
  const packaging = tell(board, {
    title: 'Packaging',
    by: ben,
    through: [todo, doing],
    groups: [teams.design],
    values: { Owner: [ben.id] },
    more: { board_created: true },
  })
  const steps = ['Prepare', 'On site', 'Finished', 'Dropped']
  // The empty slot skips "On site", which no card here uses. Inserting a step into the list
  // without a matching slot would shift finished and dropped onto the wrong groups.
  const [prepare, , finished, dropped] = addContext(projects.launch, { name: 'Step', icon: 'list' }, steps)
  // Step and Status are separate contexts, so a card on the shoot can have a place in both: here
  // Prepare as its step and "In progress" as its column. Entries in below may hold a below
  // themselves, which gives the softbox card its own sub-card.
  const light = tell(shoot, {
    title: 'Light and tripods',
    through: [prepare],
    groups: [doing],
    more: { board_created: true },
    below: [
      {
        title: 'Borrow the large softbox',
        groups: [todo],
        below: [{ title: 'Bring back the large softbox' }],
      },
    ],
  })
  tell(shoot, { title: 'Ask the miller for the key', through: [prepare, finished], groups: [done] })
  tell(shoot, {
    title: 'Second model for the hands',
    through: [prepare],
    groups: [todo],
    values: { Owner: [farid.id] },
  })
  // The card has to exist before it can be archived, so tell runs first and its result is passed
  // on.
  archive(tell(shoot, { title: 'Drone pictures', through: [dropped] }))
  tell(packaging, { title: 'Fold a box out of one sheet', through: [prepare], groups: [doing] })
  for (const title of ['Radio advertisement', 'Lamp with a clock']) archive(tell(board, { title, age: 70 }))

  // A link has its own place in the groups: the page itself has gone on to "In progress" on the
  // main board, while its link on the shoot joins "To do". That is why the returned link is
  // joined, not the page.
  join(addLink(shoot, page, { by: ada }), todo, null, { user: ada })
  // Shows a card from the shoot on the main board as well. The loop gives the link one group from
  // Status and one from Team, without touching the groups of light itself.
  const borrowed = addLink(board, light, { by: ada, hasOwnFields: true })
  for (const group of [todo, teams.photo]) join(borrowed, group, null, { user: ada })
  for (const project of [projects.brand, projects.notebook]) addLink(topCardOf(project), page, { by: ada })

  // Recurring cards take group ids, unlike tell, which takes the group objects. Two weekly values
  // can be found in two notations: one prefix with a list, as here, or the prefix repeated, as in
  // "Charge the batteries".
  addRecurring(board, 'Weekly numbers', {
    recurrence: 'weekly:0,4',
    recurring_time: '07:30:00',
    groups: [todo.id],
  })
  addRecurring(board, 'Pay for the studio', {
    recurrence: 'monthly:1',
    recurring_time: '06:00:00',
    groups: [todo.id],
  })
  addRecurring(shoot, 'Charge the batteries', {
    recurrence: 'weekly:1,weekly:3',
    recurring_time: '15:00:00',
    groups: [prepare.id],
  })
  db.groupSubscriptions.insert({
    user_id: ada.id,
    group_id: prepare.id,
    send_emails: true,
    notify_card_changes: true,
  })
}

/** Suppliers have a field of nearly every kind. */
function addSuppliers({ people, projects }: Sample, { columns, teams }: Places): void {
  const { ada, ben } = people
  const { launch } = projects
  const supplier = addCardType('Supplier', [launch], { card_color: '#f2faf8', indicator: 'suitcase' })
  // Fields land in the container "Contact" unless more names another one, because more is spread
  // last. The first seven calls rely on that; from the separator on, each call passes "Terms" or
  // "Numbers" itself.
  const add = (type: Attribute['type'], name: string, options = {}, more = {}) =>
    addField(supplier, type, name, options, { container: 'Contact', ...more })
  add('text', 'Customer number')
  add('email', 'E-mail')
  add('phone', 'Phone')
  add('url', 'Website')
  add('skype_username', 'Skype')
  add('location', 'Address')
  add('encrypted_text', 'Password of their shop')
  add('separator', 'Terms', {}, { container: 'Terms' })
  add(
    'choice',
    'Delivery',
    { items: ['By express', 'By ship', 'By rail'], multi: true },
    { container: 'Terms' },
  )
  add('remote_choice', 'Country', { url: 'https://data.example.com/countries' }, { container: 'Terms' })
  add('date', 'Contract', { notimezone: true }, { container: 'Terms' })
  add('labels', 'Tags', {}, { container: 'Terms' })
  add('relationships', 'Delivers for', { search: 'project="Spring launch" lamp' }, { container: 'Terms' })
  // The search spells out the names of a context and a group from addLaunchCards, so renaming
  // Status or "In progress" there means changing this text too.
  add('card', 'Main task', { search: '#{Status}:{In progress}' }, { container: 'Terms' })
  add('header', 'Stock and orders', {}, { container: 'Numbers' })
  add('remote_value', 'Stock', { url: 'https://data.example.com/scalar' }, { container: 'Numbers' })
  add(
    'remote_action_btn',
    'Order',
    { url: 'https://data.example.com/scalar', label: 'Order again' },
    { container: 'Numbers' },
  )
  // The braces name the field Contract added above. Being of type formula, this field is also
  // judged at the end of addCards.
  add('formula', 'End of contract', { query: '{Contract}' }, { container: 'Numbers' })
  // Through extends_id this type builds on supplier. "Oficina do Cabo" below therefore fills
  // "E-mail", declared on supplier, next to the "Customs number" declared here.
  const foreign = addCardType('Supplier abroad', [launch], { extends_id: supplier.id })
  addField(foreign, 'text', 'Customs number')

  const board = tell(topCardOf(launch), {
    title: 'Suppliers',
    by: ben,
    through: [columns.doing],
    groups: [teams.purchasing],
    values: { Owner: [ben.id] },
    more: { board_created: true },
  })
  const mine = { by: ben, followers: [ada], groups: [columns.doing] }
  // The keys in values repeat the field names above, and Delivery holds texts from the items of
  // its choice field. Contract runs from day(-200) to day(165), which is 365 days, so it is always
  // under way when the sample is built.
  tell(board, {
    ...mine,
    title: 'Glasbläserei Lang',
    type: supplier,
    values: {
      'Customer number': 'HA-2041',
      'E-mail': 'hallo@lang.example',
      Phone: '+49 40 555 0142',
      Website: 'Their catalogue https://lang.example/lamps',
      Skype: 'lang.glas',
      Address: 'Fischmarkt 11, 22767 Hamburg',
      Delivery: ['By rail', 'By express'],
      Country: 'de',
      Contract: { start: day(-200), end: day(165) },
      Tags: [['glass', '#bfe3f2']],
    },
  })
  tell(board, {
    ...mine,
    title: 'Oficina do Cabo',
    type: foreign,
    values: { 'E-mail': 'ola@cabo.example', 'Customs number': 'PT 500 203 114' },
  })
}

/** A lamp called Halo comes to the shops in spring. */
export function addLaunchCards(sample: Sample): void {
  const { people, projects } = sample
  const { ada, ben, chiara, elif_92: elif, farid, mo } = people
  const { launch, support, brand } = projects
  const board = topCardOf(launch)

  // Seven groups are created but six are bound: the archived "Old plan" comes last and needs no
  // name. "In review" demands an Owner, and each story below that passes through review sets one;
  // keep that up when adding more. Ten cards told on the main board end their path at "In
  // progress", which stays under its limit of 12.
  const [ideas, todo, doing, review, done, shipped] = addContext(
    launch,
    { name: 'Status', singular_name: 'column', plural_name: 'columns', icon: 'columns' },
    [
      {
        title: 'Ideas',
        color: deep.slate,
        description: 'Anything goes. We look at this list **every Monday**.',
      },
      { title: 'To do', color: deep.blue },
      {
        title: 'In progress',
        color: deep.amber,
        max_cards_limit: 12,
        card_state: 'in_progress',
        icon: 'play',
      },
      { title: 'In review', color: deep.violet, validation_rule: '{Owner}!=empty' },
      { title: 'Done', color: deep.green, card_state: 'completed' },
      { title: 'In the shops', color: deep.teal, card_state: 'completed', icon: 'shopping-cart' },
      { title: 'Old plan', is_archived: true },
    ],
  )
  const [design, engineering, photo, web, press, shops, legal, purchasing, translation] = addContext(
    launch,
    { name: 'Team', singular_name: 'team', plural_name: 'teams', icon: 'users' },
    [
      { title: 'Design', color: pale.pink },
      { title: 'Engineering', color: pale.blue },
      { title: 'Photography', color: pale.orange },
      { title: 'Web', color: pale.teal },
      { title: 'Press', color: pale.violet },
      { title: 'Shops', color: pale.green },
      { title: 'Legal', color: pale.slate },
      { title: 'Purchasing', color: pale.amber },
      { title: 'Translation', color: pale.red },
    ],
  )
  // The empty slots pass over "All markets" and "Nordics". A card may belong to several markets,
  // as the Halo page does with Germany and France.
  const [, germany, france, , spain] = addContext(
    launch,
    {
      name: 'Market',
      singular_name: 'market',
      plural_name: 'markets',
      one_group_per_card: false,
      icon: 'globe',
    },
    ['All markets', 'Germany', 'France', 'Nordics', 'Spain & Portugal'],
  )
  // Each sprint covers 14 days, counting both ends, in line with the period of 2w, and they follow
  // one another without a gap: -24 to -11, -10 to 3, 4 to 17. Day 0 thus always falls into "Sprint
  // 7". The waiting cards further down rely on the border between day 3 and day 4.
  const [lastSprint, sprint, nextSprint] = addContext(
    launch,
    { name: 'Sprint', auto_assign_period: '2w', icon: 'calendar' },
    [
      { title: 'Sprint 6', color: pale.green, start_date: day(-24), end_date: day(-11) },
      { title: 'Sprint 7', color: pale.amber, start_date: day(-10), end_date: day(3) },
      { title: 'Sprint 8', color: pale.pink, start_date: day(4), end_date: day(17) },
    ],
  )
  const [thisQuarter] = addContext(
    launch,
    { name: 'Quarter', scope: 'org', is_project_specific: false, used_by: [launch.id, support.id, brand.id] },
    ['This quarter', 'Next quarter', 'Later'],
  )

  const automate = (group: StoredGroup, action: string, options: object) =>
    db.groupActions.insert({ group_id: group.id, action, options: { ...options } })
  // The action refers to "Due date" by name and type, not by id; the field itself is only added
  // further down. Its name and type there have to agree with this text.
  automate(review, 'set_attribute', { attr: { name: 'Due date', type: 'date', value: '+3d' } })
  automate(shipped, 'append_to_group', {
    group: {
      id: thisQuarter.id,
      name: thisQuarter.title,
      group_type: { id: thisQuarter.type_id, name: 'Quarter' },
    },
  })

  addField(launch, 'members', 'Owner')
  addField(launch, 'date', 'Due date', { time: true })
  // The choices of this field and of Priority are groups as well. Cards therefore receive risky or
  // high through their groups list, not through values.
  const labels = addField(launch, 'group_type', 'Labels')
  const [risky, quickWin] = addChoices(launch, labels, [
    { title: 'Risky', color: pale.red },
    { title: 'Quick win', color: pale.green },
    { title: 'Needs money', color: pale.amber },
  ])
  const priority = addField(launch, 'group_type_multiple_choice', 'Priority')
  const [high, normal] = addChoices(launch, priority, [
    { title: 'High', color: deep.red },
    { title: 'Normal', color: pale.blue },
    { title: 'Can wait', color: pale.slate },
  ])
  const attachments = addField(launch, 'files', 'Attachments')
  addField(launch, 'number', 'Cost')
  addField(launch, 'relationships', 'Blocked by')

  const task = addCardType('Task', [launch, support, brand], { indicator: 'check-square-o' })
  addField(task, 'size', 'Effort')
  addField(task, 'bool', 'Checked by a second person')
  addField(task, 'time', 'Time needed')
  addField(task, 'content', 'Notes', {}, { container: 'Details' })
  addField(task, 'likes', 'Good idea?')
  addField(task, 'indicators', 'Signs')
  // Cost is a field of the launch project, not of this type, and is found by its name in braces.
  // For the Halo page, with a cost of 2400, the formula amounts to 2880.
  addField(task, 'formula', 'Cost with tax', { query: '{Cost} * 1.2' })
  const milestone = addCardType('Milestone', [launch], { card_color: '#efeafd', indicator: 'flag' })
  const note = addCardType('Loose note', [launch], { card_color: '#fbfaf6', indicator: 'info-circle' })
  // The type points to itself, so this can only be set once addCardType has returned and the id is
  // known.
  task.children_default_model_id = task.id

  // The path is resolved against this module, so the working directory does not matter. Reading is
  // synchronous, and a missing file throws and ends the whole sample run. The mimetype may be
  // null, as for "Measurements", whose name has no extension either.
  const file = (name: string, mimetype: string | null) => {
    const data = readFileSync(new URL(`files/${name}`, import.meta.url))
    return storeFile({ name, mimetype, data }, launch)
  }
  // Draws an SVG in memory instead of reading one from disk. It returns just the id, which is what
  // an Attachments value lists; file returns the whole record because the history entry for the
  // sketch needs more than the id.
  const picture = (name: string) =>
    storeFile(
      { name: `${name}.svg`, mimetype: 'image/svg+xml', data: Buffer.from(coverPicture(name)) },
      launch,
    ).id
  const sketch = file('Halo sketch.svg', 'image/svg+xml')

  // The card with everything: sub-cards, files, a long stream.
  const page = tell(board, {
    title: 'Product page for the Halo lamp',
    by: ada,
    age: 21,
    through: [ideas, todo, doing],
    groups: [web, germany, france, sprint, thisQuarter, risky, high],
    type: task,
    followers: [ben, chiara],
    values: {
      Owner: [chiara.id, ben.id],
      'Due date': { start: day(-2), end: day(4) },
      Cost: '2400',
      Effort: 'L',
      'Time needed': '16:30',
      Attachments: [
        sketch.id,
        file('Copy deck.txt', 'text/plain').id,
        file('Arm in motion.webm', 'video/webm').id,
        file('Data sheet.pdf', 'application/pdf').id,
        file('Measurements', null).id,
        { name: 'Moodboard', url: 'https://example.com/moodboard', mimetype: null, external: true },
      ],
      Signs: [
        ['rocket', '#c94f3d'],
        ['star', null],
      ],
      Notes:
        'The page opens with **one picture** and one sentence.\n\n- price per market\n- where to buy\n- care and repair',
    },
    more: { image_cover_url: coverUrl('halo lamp') },
    below: [
      { title: 'Write the headline', state: 'completed', values: { Owner: [elif.id] } },
      { title: 'Choose three pictures', state: 'completed' },
      { title: 'Translate into German and French', values: { 'Due date': { start: null, end: day(2) } } },
      { title: 'Connect the stock figures' },
      { title: 'Test on a phone' },
    ],
    comments: [
      [ben, 9, 'The shop system only takes pictures up to 2 MB. @chiara can you export smaller ones?'],
      [chiara, 8.9, 'Done. They still look good on a large screen.'],
      [
        elif,
        6,
        'Headline proposals:\n\n1. Light that stays with you\n2. The last lamp you will buy\n\nI like the first one.',
      ],
      [ada, 5.8, 'The first one. The second sounds like a threat.'],
      [ben, 1.2, '@ada who decides about the price for Spain?'],
    ],
  })
  // Pinning is done on the returned comment, since the call takes no such option. The age of 3
  // sets it between the page's comments aged 5.8 and 1.2, although it is written after them.
  comment(
    page,
    chiara,
    3,
    'The pictures are in the shared folder, **always take them from there**.',
  ).is_pinned = true
  const commit = { url: 'https://example.com/commit/4f2a91', msg: 'Show the stock of the nearest shop' }
  // Common part of the two history entries below. The first replaces the message, which works
  // because its own message comes after the spread; the second keeps it and adds a sub_object.
  const push = { verb: 'UPDATE', message: '{actor} updated {object} on {target}', target: cardRef(page) }
  happened(page, ben, 2, {
    ...push,
    message: '{actor} added {object} to {target}',
    object: { type: 'commit', value: commit },
  })
  happened(page, chiara, 8, {
    ...push,
    object: { type: 'Attribute', id: attachments.id, value: attachments.name },
    sub_object: { type: 'File', id: sketch.id, value: sketch },
  })

  const time = db.logTypes.insert({
    name: 'Time spent',
    is_project_specific: false,
    used_by: [launch.id, support.id],
    owner: launch.owner,
    attributes: [],
  })
  const field = (type: 'time' | 'number', name: string) => {
    // The row inserted into fieldIds serves only to obtain a fresh id. The position is read before
    // push adds the entry, so Hours gets 0 and Rate gets 1. Both must be in place before the log
    // calls, which use these names as keys.
    time.attributes.push({ id: db.fieldIds.insert({}).id, type, name, position: time.attributes.length })
  }
  field('time', 'Hours')
  field('number', 'Rate')
  log(page, chiara, 4, time, { Hours: '2:30', Rate: 60 })
  log(page, ben, 1, time, { Hours: '3:00', Rate: 60 })
  // Falls one day before the end of the page's "Due date", day(4). The date is written out here,
  // so a change to that field needs one here too.
  db.reminders.insert({
    user_id: ada.id,
    card_id: page.id,
    targets: ['members'],
    reminding_date: `${day(3)} 08:00:00`,
    attribute_id: null,
    user_target: null,
  })

  const ownerIs = (...owners: { id: number }[]) => ({ Owner: owners.map(({ id }) => id) })
  // Without takes there is no start, just an end. due(2, 7) runs from day(-5) to day(2), while
  // due(7) has a null start.
  const due = (days: number, takes = 0) => ({
    'Due date': { start: takes ? day(days - takes) : null, end: day(days) },
  })
  const stories: Story[] = [
    { title: 'A lamp that dims with the sunset', by: elif, through: [ideas], groups: [design], type: note },
    { title: 'Lend lamps to libraries?', by: farid, through: [ideas], groups: [press], type: note },
    {
      title: 'Repair evenings in the shops',
      by: ben,
      through: [ideas],
      groups: [shops, quickWin],
      type: note,
    },
    {
      title: 'Launch day',
      by: ada,
      age: 60,
      through: [ideas, todo],
      groups: [press, thisQuarter, high],
      type: milestone,
      values: { 'Due date': { start: null, end: `${day(16)} 09:00:00` }, ...ownerIs(ada) },
      comments: [[ada, 12, 'This date does not move. Everything else may.']],
    },
    {
      title: 'Safety certificate arrives',
      through: [todo],
      groups: [engineering, risky],
      type: milestone,
      values: due(7),
    },
    {
      title: 'Photograph the three colours',
      by: chiara,
      through: [ideas, todo, doing],
      groups: [photo, sprint],
      type: task,
      values: {
        ...ownerIs(chiara),
        'Due date': { start: day(0), end: day(1) },
        Effort: 'M',
        Cost: 850,
        Attachments: ['Moss', 'Sand', 'Midnight'].map((colour) => picture(`Backdrop, ${colour}`)),
      },
      more: { image_cover_url: coverUrl('three colours') },
    },
    {
      title: 'Order 400 sample boxes',
      by: ben,
      through: [todo, doing],
      groups: [engineering],
      type: task,
      values: { ...ownerIs(ben), ...due(-1, 6), Cost: 1260 },
    },
    {
      title: 'Write to the twelve magazines',
      by: elif,
      through: [todo, doing],
      groups: [press, germany, france],
      type: task,
      values: { ...ownerIs(elif), ...due(2, 7), 'Good idea?': 1 },
    },
    {
      title: 'Film how the arm moves',
      by: chiara,
      through: [todo, doing],
      groups: [photo],
      type: task,
      values: { ...ownerIs(chiara, farid), ...due(8, 5) },
    },
    {
      title: 'Price list for Spain and Portugal',
      by: ben,
      through: [todo, doing],
      groups: [shops, spain, normal],
      values: { ...ownerIs(ben), ...due(0, 4) },
    },
    {
      title: 'Test the plug in Swiss sockets',
      by: farid,
      through: [todo, doing],
      groups: [engineering],
      values: { ...ownerIs(farid), ...due(5, 3) },
    },
    {
      title: 'Packaging without plastic',
      by: chiara,
      age: 34,
      through: [todo, doing, review],
      groups: [design, sprint],
      type: task,
      values: { ...ownerIs(chiara), ...due(1, 12), Cost: 3100 },
      comments: [[mo, 2, 'The inner tray still has a plastic window.']],
    },
    {
      title: 'Answers to the ten most likely questions',
      by: elif,
      through: [todo, review],
      groups: [web],
      values: { ...ownerIs(elif), ...due(3, 8) },
    },
    {
      title: 'Choose the name',
      by: ada,
      age: 80,
      through: [ideas, todo, done],
      groups: [press],
      type: milestone,
      values: due(-50),
    },
    {
      title: 'Register the design',
      by: ben,
      age: 55,
      through: [todo, doing, done],
      groups: [legal, lastSprint],
      values: { ...ownerIs(ben), ...due(-12, 6), Cost: 640 },
    },
    {
      title: 'Second prototype',
      by: farid,
      age: 48,
      through: [todo, doing, review, done],
      groups: [engineering],
      type: task,
      values: { ...ownerIs(farid), ...due(-30), 'Checked by a second person': true },
    },
    {
      title: 'Window display, Hamburg',
      by: chiara,
      age: 30,
      through: [todo, doing, shipped],
      groups: [shops, germany, lastSprint],
      values: { ...ownerIs(chiara), ...due(-8, 4), Attachments: [picture('Window in Hamburg')] },
    },
  ]
  // The story is spread last, so its own type, followers or age win over these defaults. Without
  // an age it follows from the index: "Photograph the three colours" has index 5 and becomes 19
  // days old.
  stories.forEach((story, index) => {
    const card = tell(board, { followers: [ada], type: task, age: 9 + 2 * index, ...story })
    // Leaves only this story, not the loop: time is logged just for cards that have been in
    // progress. A story without through is skipped as well.
    if (!story.through?.includes(doing)) return
    // The first entry is 1 to 3 days old and the second 5 to 8, so the two never share a day.
    // Logged cards are at least 19 days old, so no entry is older than its card. For index 5 the
    // days are 3 and 6, which gives 1:30 and 4:15; odd days end in 30, even ones in 15.
    for (const days of [1 + (index % 3), 5 + (index % 4)]) {
      log(card, story.by ?? ada, days, time, {
        Hours: `${1 + ((index + days) % 4)}:${days % 2 ? 30 : 15}`,
        Rate: 60,
      })
    }
  })

  const waiting: [title: string, team: StoredGroup][] = [
    ['Ask the legal team about the warranty text', legal],
    ['Book the photographer for May', photo],
    ['Brief the call centre', shops],
    ['Check the spelling of every country name', translation],
    ['Collect quotes from testers', press],
    ['Compare three couriers', purchasing],
    ['Create the barcode labels', engineering],
    ['Decide on the gift for the first hundred', design],
    ['Draft the invitation to the opening', press],
    ['Explain the warranty in one sentence', legal],
    ['Find a partner in Lisbon', shops],
    ['Get the new banner printed', design],
    ['Invite the neighbours', press],
    ['List the spare parts', engineering],
    ['Make a short version of the film', photo],
    ['Measure the light at 40 cm', engineering],
    ['Plan the shifts for the launch weekend', shops],
    ['Prepare the returns form', web],
    ['Proofread the manual', translation],
    ['Renew the certificate of the web shop', web],
    ['Send lamps to the twelve magazines', press],
    ['Set up the price alerts', web],
    ['Train the shop teams', shops],
    ['Translate the manual', translation],
    ['Update the company page', web],
    ['Write the internal announcement', press],
  ]
  waiting.forEach(([title, team], index) => {
    const owner = [ada, ben, chiara, elif, farid][index % 5]
    // Spreads the cards over days 1 to 15 in a mixed order. As 7 and 15 share no factor, a day
    // comes back only after fifteen entries.
    const days = 1 + ((index * 7) % 15)
    // Day 3 ends "Sprint 7", so later days go to "Sprint 8", which lasts until day 17 and covers
    // them all. Every fourth card, starting with the first, has no due date but still gets its
    // sprint from days. For index 2, days is 15 and takes is 2: the card belongs to chiara, is 5
    // days old, sits in "Sprint 8" and runs from day(13) to day(15).
    tell(board, {
      title,
      by: owner,
      age: 3 + index,
      through: [todo],
      groups: [team, days > 3 ? nextSprint : sprint],
      type: task,
      values: { ...ownerIs(owner), ...(index % 4 ? due(days, index % 3) : {}) },
    })
  })

  // The form stores ids of the note type, the "Ideas" column and the Attachments field, so it can
  // only be created after all three.
  createForm(launch, {
    name: 'Suggest an idea',
    description: 'What would make the launch better? We look at new ideas every Monday.',
    card_model_id: note.id,
    add_card_to_group_id: ideas.id,
    fields: [
      { type: 'title', label: 'Your idea, in one sentence', required: true },
      { type: 'attribute', label: 'A sketch, if you have one', attribute_id: attachments.id },
    ],
  })

  // Built last, because addBoards links to the finished Halo page and both helpers place cards in
  // these columns and teams. Neither helper uses anything the other one creates.
  const places = { board, page, task, columns: { todo, doing, done }, teams: { design, photo, purchasing } }
  addBoards(sample, places)
  addSuppliers(sample, places)
}
