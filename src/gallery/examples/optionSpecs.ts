/*
 * Holds three lists of option descriptions, from simple inputs to ones that need a board or a
 * chart. `spec` builds the entries of all three. Some options depend on another one in their list
 * and name it under a key that ends in `_from`.
 */
import type { OptionSpec } from '@/services/records'

/**
 * `more` is spread last, so it wins over the defaults. A `widget_options` in it replaces the empty
 * object as a whole.
 */
const spec = (
  name: string,
  widget: string | undefined,
  title: string,
  more?: Partial<OptionSpec>,
): OptionSpec => ({
  name,
  title,
  widget,
  widget_options: {},
  ...more,
})

export const plainSpecs = [
  spec('url', undefined, 'Address', {
    required: true,
    helplink: 'https://example.com/help',
    widget_options: { placeholder: 'https://' },
  }),
  spec('question', 'text', 'Question', {
    widget_options: { placeholder: 'What people are asked', debounce: 500 },
  }),
  spec('limit', 'number', 'Limit', { default: 20, description: 'No more cards than this are listed.' }),
  spec('multi', 'bool', 'Several choices are possible'),
  spec('items', 'array', 'Choices', { default: ['Small', 'Medium', 'Large'], description: 'One per line' }),
  spec('period', 'list', 'Period', {
    required: true,
    widget_options: {
      items: [
        ['day', 'Day', 'Short'],
        ['week', 'Week', 'Short'],
        ['year', 'Year', 'Long'],
      ],
    },
  }),
  spec('note', 'content', 'Note', { default: 'Shown **above** the form.' }),
  spec('dial', 'dial', 'From a newer server', { description: 'A kind that is unknown here has no input.' }),
]

/**
 * `group_type_from` repeats the name of the option "context", so both have to be renamed together.
 * The defaults are ids; `workspaces.ts` stores a card with id 10.
 */
export const boardSpecs = [
  spec('owners', 'members', 'People', { default: [1, 3] }),
  spec('place', 'orgs', 'Organization', { widget_options: { withTeams: true } }),
  spec('card', 'card', 'Card', { default: 10 }),
  spec('target', 'card_target', 'Move to'),
  spec('context', 'group_type', 'Context'),
  spec('group', 'group', 'Group', { widget_options: { group_type_from: 'context' } }),
  spec('field', 'attribute', 'Field', { required: true, widget_options: { type: ['date', 'number'] } }),
  spec('category', 'log_type', 'Category'),
  spec('form', 'request_form', 'Request form'),
  spec('shown', 'visible_attributes', 'Fields'),
]

/**
 * The entries of "viz" become pairs of value and label, such as `['table', 'Table']`.
 */
export const chartSpecs = [
  spec('query', 'vql', 'Formula', { required: true, default: 'sum({Estimate})' }),
  spec('group_by', 'group_by', 'Group by'),
  spec('groups', 'group_by_groups', 'Only these groups', { widget_options: { group_by_from: 'group_by' } }),
  spec('viz', 'list', 'Show as', {
    widget_options: { items: ['Table', 'Bar', 'Pie', 'Line'].map((label) => [label.toLowerCase(), label]) },
  }),
]
