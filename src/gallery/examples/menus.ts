/*
 * Describes example menus as data, with one reactive card behind them. Functions build the items
 * when a menu asks for them; the items read the card through getters and write to it in their
 * actions, so a choice made in one menu shows up in the others. Plain values such as
 * `defaultValue` and `small` are read once per build, whereas functions such as `selected` can be
 * asked again. `menus` at the end gathers the builders under the names of the examples.
 */
import { markRaw, reactive } from 'vue'
import CardClipCopyMenu from '@/app/card/follow/CardClipCopyMenu.vue'
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'

const people = ['Amal Haddad', 'Bruno Costa', 'Chloé Martin', 'Dmitri Orlov', 'Ewa Nowak', 'Femi Adeyemi']
const groups = ['Backlog', 'Ready', 'In progress', 'Review', 'Done']
/**
 * `markRaw` keeps Vue from wrapping these objects when they are read through the reactive card.
 * `card.priority` is therefore the very object in this list, and comparing the two by identity
 * works.
 */
const priorities = [
  { name: 'Urgent', optGroup: 'Soon' },
  { name: 'High', optGroup: 'Soon' },
  { name: 'Normal', optGroup: 'Later' },
  { name: 'Low', optGroup: 'Later' },
].map(markRaw)

interface ExampleCard {
  title: string
  description: string
  group: string
  color: string | null
  icon: string | null
  /**
   * Null stands for no date, as it does for no colour, icon or estimate in the neighbouring
   * fields.
   */
  due: Date | null
  estimate: number | null
  priority: (typeof priorities)[number]
  /**
   * Holds the names from `people` above, not ids, so two persons of the same name would count as
   * one.
   */
  people: Set<string>
  done: boolean
  watched: boolean
}

/** The card that the menus change. */
export const card = reactive<ExampleCard>({
  title: 'Prepare the spring release',
  description: 'Notes, screenshots, announcement',
  group: 'Ready',
  color: '#009FB7',
  icon: 'rocket',
  due: new Date(2026, 3, 14),
  estimate: 3,
  priority: priorities[1],
  people: new Set(['Chloé Martin']),
  done: false,
  watched: true,
})

const assign = (): MenuItemSpec[] =>
  people.map((name) => ({
    label: name,
    small: `@${name.split(' ')[0].toLowerCase()}`,
    icon: 'person',
    filterable: true,
    // A function rather than a value, so that the mark follows the card while the menu stays open
    // after a click.
    selected: () => card.people.has(name),
    enableActionOnselected: true,
    noCloseAfterAction: true,
    // Toggles the name in place. Vue tracks `add` and `delete` on a Set inside a reactive object,
    // so no new Set has to be assigned.
    action: () => (card.people.has(name) ? card.people.delete(name) : card.people.add(name)),
  }))

const appearance = (): MenuItemSpec[] => [
  { subheader: 'Color' },
  {
    colorpicker: true,
    getValue: () => card.color,
    // The chosen value is the second argument, after the event.
    action: (_event, color) => (card.color = color),
    hasColorPalette: true,
    noCloseAfterAction: true,
  },
  { subheader: 'Icon', help: 'Shown before the title wherever the card appears.' },
  {
    iconpicker: true,
    getValue: () => card.icon,
    action: (_event, icon) => (card.icon = icon),
    emptyIcon: true,
    extended: true,
    maxIcons: 6,
    color: '#17657f',
    noCloseAfterAction: true,
  },
]

/**
 * Refers to `dates`, a constant that is declared further down. That works because the body runs
 * only when a menu is built; a call while the module is still loading above that declaration would
 * throw.
 */
const actions = (): MenuItemSpec[] => [
  { label: 'Open', icon: 'eye', action: () => {} },
  { label: 'Assign', icon: 'people', submenu: assign },
  {
    label: 'Move to',
    icon: 'bi-arrow-right',
    small: card.group,
    // The outer function returns another one that makes the items, so this submenu takes one call
    // more than `assign` or `appearance`. `small` above is read when the outer menu is built,
    // while the mark on each group is read from the card when asked.
    submenu: () => () =>
      groups.map((group) => ({
        label: group,
        selected: () => card.group === group,
        action: () => (card.group = group),
      })),
  },
  { label: 'Appearance', icon: 'palette', submenu: appearance },
  { label: 'Due date', icon: 'calendar', submenu: dates },
  '--',
  { component: CardClipCopyMenu, params: { card } },
  { label: 'Share', icon: 'megaphone', offline: false, action: () => {} },
  { label: 'Merge', icon: 'retweet', disabled: () => true, action: () => {} },
  '--',
  { label: 'Archive', icon: 'inbox', classes: 'danger', action: () => {} },
]

/**
 * The date is read when the item is built, so a later change of the card shows once `dates` is
 * called again.
 */
const dates = (): MenuItemSpec[] => [
  { datepicker: true, defaultValue: card.due, select: (date) => (card.due = date) },
]

/**
 * The inputs start from a copy of the card's value and change the card only in `submit` or
 * `select`. The checkboxes that work read the card through `value` instead and write to it at
 * once.
 */
const fields = (): MenuItemSpec[] => [
  {
    input: true,
    label: 'Title',
    icon: 'pencil',
    defaultValue: card.title,
    submit: (title) => (card.title = title),
    reset: () => {},
  },
  {
    content: true,
    label: 'Description',
    placeholder: 'Description',
    defaultValue: card.description,
    submit: (description) => (card.description = description),
  },
  {
    input: true,
    inputType: 'number',
    label: 'Estimate',
    placeholder: 'Estimate',
    defaultValue: card.estimate,
    allowEmptyValue: true,
    // Null is a valid estimate here: `allowEmptyValue` goes with it, and the button with the bin
    // sets it directly.
    submit: (estimate) => (card.estimate = estimate),
    buttons: [{ icon: 'trash', tooltip: 'No estimate', action: () => (card.estimate = null) }],
  },
  {
    selectbox: true,
    label: 'Priority',
    selectOptions: priorities,
    optionsLabelProperty: 'name',
    defaultValue: card.priority,
    // Receives the option object itself, not its name, and stores that same object on the card.
    select: (priority: (typeof priorities)[number]) => (card.priority = priority),
  },
  '--',
  { checkbox: true, label: 'Done', value: () => card.done, toggle: (done) => (card.done = done) },
  {
    checkbox: true,
    label: 'Tell me about changes',
    help: 'You get a notification for every comment and every move.',
    value: () => card.watched,
    // `toggle` is given the new state, unlike `toggleWatched` below, which gets none and inverts
    // what the card holds.
    toggle: (watched) => (card.watched = watched),
  },
  { checkbox: true, label: 'Locked by an administrator', isDisabled: true, value: true, toggle: () => {} },
]

/**
 * Colours are passed with their `#`, which would cut a data URL short. Encoded, `#68a89b` becomes
 * `%2368a89b`.
 */
const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="160" height="90"><rect width="160" height="90" fill="${color}"/><circle cx="120" cy="30" r="14" fill="#fff8"/><path d="M0 90 60 40 100 70 130 50 160 80V90z" fill="#0004"/></svg>`)}`

const pictures = (): MenuItemSpec[] => [
  {
    imagepicker: true,
    numberByRow: 2,
    noCloseAfterAction: true,
    images: [
      { url: picture('#68a89b'), caption: 'Hills' },
      { url: picture('#8367c7'), caption: 'Dusk' },
      { url: picture('#009fb7'), caption: 'Coast' },
      { url: picture('#e39a3b'), caption: 'Desert' },
    ],
    action: () => {},
  },
  { filepicker: true, noCloseAfterAction: true, action: () => {} },
]

const rows = (): MenuItemSpec[] => [
  { desc: 'Everything that a row can carry.' },
  { label: 'Current choice', icon: 'star', selected: () => true, action: () => {} },
  { label: 'With a color', color: '#e33c3b', action: () => {} },
  { label: 'Without a color', color: 'transparent', action: () => {} },
  { label: 'With a picture', img: picture('#8367c7'), small: '12', action: () => {} },
  { label: 'On a background', bgColor: '#FED766', icon: 'flag', action: () => {} },
  { label: 'On a dark background', bgColor: '#272932', action: () => {} },
  {
    label: 'With help',
    help: 'This text is there for a mouse that rests and for a finger.',
    action: () => {},
  },
  {
    label: 'With buttons',
    icon: 'folder',
    action: () => {},
    submenu: actions,
    buttons: [
      {
        icon: 'star',
        tooltip: 'Favorite',
        // Shares `card.watched` with the checkbox "Tell me about changes" in `fields`, so
        // switching one switches the other.
        selected: () => card.watched,
        action: toggleWatched,
        noCloseAfterAction: true,
      },
      { icon: 'bi-chevron-right', tooltip: 'More', action: 'openSubmenu' },
    ],
  },
  {
    buttons: ['Day', 'Week', 'Month'].map((label) => ({ label, action: () => {}, noCloseAfterAction: true })),
  },
  {
    label: 'A label that is much longer than the menu is wide goes on below',
    icon: 'text',
    action: () => {},
  },
  { label: 'Big', big: true, icon: 'gem', action: () => {} },
  { label: 'Only while connected', icon: 'wifi', offline: false, action: () => {} },
  { label: 'Disabled', icon: 'ban', disabled: () => true, action: () => {} },
]

function toggleWatched(): void {
  card.watched = !card.watched
}

/**
 * Returns a builder, so the items are made only when the menu asks for them. Six first names and
 * five groups take turns, and the number keeps labels apart: "Amal 1" in Backlog, "Femi 6" in
 * Backlog, "Amal 7" in Ready.
 */
const many = (count: number) => (): MenuItemSpec[] =>
  Array.from({ length: count }, (_, index) => ({
    label: `${people[index % people.length].split(' ')[0]} ${index + 1}`,
    icon: 'person',
    small: groups[index % groups.length],
    filterable: true,
    action: () => {},
  }))

/**
 * `config` is a function in every entry, but its results differ: a list of items, another function
 * as in "Rows", or a list of tabs together with `withTabs`.
 */
export const menus: Record<string, MenuSpec> = {
  'Card menu': { config: actions, options: { title: 'Card' } },
  Rows: { config: () => rows, options: { title: 'Rows', settings: () => {} } },
  Fields: { config: fields, options: { title: 'Edit' } },
  Appearance: { config: appearance },
  'Due date': { config: dates },
  Pictures: { config: pictures, options: { title: 'Picture' } },
  Tabs: {
    // The tabs get the builders themselves, not their results, so their items need not exist
    // before they are asked for.
    config: () => [
      { title: 'Actions', icon: 'bolt', items: actions },
      { title: 'People', icon: 'people', items: assign },
      { title: 'Connected', icon: 'wifi', offline: false, showTitleOnlyWhenSelected: true, items: fields },
    ],
    options: { withTabs: true, title: 'Card' },
  },
  'Filter and groups': {
    config: () => [
      { input: true, placeholder: 'Person', useAsFilter: true, resetOnSubmit: true, submit: () => {} },
      ...groups.map((label): MenuItemSpec => ({
        type: 'expandable-items',
        label,
        filterable: true,
        // Marks the one group that the card is in, at first "Ready". The persons below are the
        // same in all groups and share `card.people`, so choosing Amal under Backlog marks her
        // under Done as well.
        selected: () => card.group === label,
        items: assign(),
      })),
    ],
  },
  '2,000 items': { config: many(2000), options: { title: 'People' } },
}
