/*
 * Describes the fields that hold one line of text: plain text, email, link, phone and Skype name.
 * What they have in common sits in `shortText`; each adds its wording, its icon and its label.
 * Email, link and Skype also give the input widget an `action`, which opens the value through
 * `openExternal`. For links, that action and a click on the label both end in `openLink`.
 */
import { openExternal } from '@/app/common/safe'
import { _ } from '@/app/common/translation'
import type { FieldValue } from '@/services/records'
import { extractColorFromText } from '../colorMarker'
import { defaultAttributeFilters } from '../defaultAttributeFilters'
import type { AttributeTypeDescriptor } from '../descriptor'
import { compareValues } from '../values'
import { inputWidget } from './input'

/**
 * Spread into each type below, so a change here reaches all of them. A type's own properties come
 * after the spread and would win over these.
 */
const shortText = {
  filterable: true,
  sortable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  importKey: true,
  ...inputWidget,
  compare: compareValues,
  getFilters: defaultAttributeFilters,
}

/** Ends in its colour, if it has one: "Urgent [#ff0000]". */
export const attributeTypeText: AttributeTypeDescriptor<'text'> = {
  name: 'text',
  get title() {
    return _('Text')
  },
  get description() {
    return _('A short text entry')
  },
  icon: 'pencil-square-o',
  important: true,
  ...shortText,
  widgetOptions: { color: true },
  // "Urgent [#ff0000]" is shown as "Urgent" on that red. Text without a marker gives nothing to
  // take apart, so it is shown whole with no colour.
  getReprWidgets(_object, entry, { name }) {
    const text = entry?.value as string
    const [value, bgcolor] = extractColorFromText(text) ?? [text, null]
    return [{ type: 'label', value, bgcolor, tooltip: name }]
  },
}

export const attributeTypeEmail: AttributeTypeDescriptor<'email'> = {
  name: 'email',
  get title() {
    return _('Email')
  },
  get description() {
    return _('An email address')
  },
  icon: 'envelope',
  ...shortText,
  // Read through a getter so that placeholder and tooltip are translated at the time of use.
  get widgetOptions() {
    return {
      inputType: 'email' as const,
      inputPlaceholder: _('Enter email'),
      action: (value: unknown) => openExternal(`mailto:${value as string}`),
      actionIcon: 'fa-envelope',
      actionTooltip: _('Write email'),
    }
  },
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'envelope', value: entry?.value, tooltip: name },
  ],
}

/** Links may have a label of their own. */
const partsOf = (value: unknown): [label: string, address: string] =>
  Array.isArray(value) ? (value as [string, string]) : [value as string, value as string]

/** People leave out the scheme. What follows the colon in "example.com:8080" is a port. */
function openLink(value: unknown): boolean {
  // Both forms of a link end up here: ["Docs", "example.com"] gives its second item, a bare
  // "example.com" gives itself.
  const address = (partsOf(value)[1] ?? '').trim()
  const isComplete = /^(\/|[a-z][a-z\d+.-]*:(?!\d+(\/|$))|tel:)/i.test(address)
  return openExternal(isComplete ? address : `https://${address}`)
}

export const attributeTypeUrl: AttributeTypeDescriptor<'url'> = {
  name: 'url',
  get title() {
    return _('Link')
  },
  get description() {
    return _('A link to a website')
  },
  icon: 'external-link',
  ...shortText,
  get widgetOptions() {
    return { inputPlaceholder: _('Enter a link'), action: openLink }
  },
  // Shows the link's own label if it has one, and otherwise the address.
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'external-link', value: partsOf(entry?.value)[0], clickable: true, tooltip: name },
  ],
  // `void` drops the boolean that `openLink` returns.
  reprClickAction: (_object, entry?: FieldValue) => void openLink(entry?.value),
}

export const attributeTypePhone: AttributeTypeDescriptor<'phone'> = {
  name: 'phone',
  get title() {
    return _('Phone')
  },
  get description() {
    return _('A phone number')
  },
  icon: 'phone',
  ...shortText,
  // No `action` here, unlike email, link and Skype: a phone number is just typed and shown.
  get widgetOptions() {
    return { inputType: 'tel' as const, inputPlaceholder: _('Enter phone number') }
  },
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'phone', value: entry?.value, tooltip: name },
  ],
}

export const attributeTypeSkype: AttributeTypeDescriptor<'skype_username'> = {
  name: 'skype_username',
  get title() {
    return _('Skype username')
  },
  get description() {
    return _('A skype username')
  },
  icon: 'skype',
  ...shortText,
  get widgetOptions() {
    return {
      inputPlaceholder: _('Enter skype username'),
      // The `?call` at the end asks Skype to start a call with that user.
      action: (value: unknown) => openExternal(`skype:${value as string}?call`),
      actionIcon: 'fa-skype',
      actionTooltip: _('Call on Skype'),
    }
  },
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'skype', value: entry?.value, tooltip: name },
  ],
}
