/*
 * Builds menu items for a group's look, dates and subscription. Each builder takes the group and
 * returns plain item descriptions, whose callbacks run later. Edits to look, texts, limit and
 * dates all go through `changeGroup`, while subscriptions go through `cardGroupActions`. Items
 * read the group either once, as a default value, or anew through a function, so the latter follow
 * later changes.
 */
import dayjs from '@/app/common/dates/dayjs'
import { combinedWatch, type MenuItemSpec } from '@/app/common/menu'
import { colorPicker } from '@/app/common/menu/lookItems'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import { dayOf } from '../cardGroupActions'
import { offerTextOfGroup } from '@/app/common/text/offerTypedText'
import { changeGroup, iconAndColorItems, lookOf } from './groupLook'

/** The basic colours, with all else about the look of the group behind them. */
export const styleItem = (group: CardGroup): MenuItemSpec => ({
  ...colorPicker(lookOf(group, 'color')),
  offline: false,
  submenuLabel: _('More style'),
  submenuIcon: 'bi-chevron-right',
  // The items are built inside the inner function, so default values such as the description are
  // read from the group when the submenu is asked for, not when the parent item is made.
  submenu: () => () => styleItems(group),
  options: { title: _('Customize style'), watch: combinedWatch(group) },
})

function styleItems(group: CardGroup): MenuItemSpec[] {
  // `name` is both the property read and the key written, so a tick needs nothing but its texts.
  // The union limits it to the group's switches.
  const tick = (
    name: 'always_show_description' | 'show_flow_indicator' | 'is_creation_hidden',
    label: string,
    help?: string,
  ): MenuItemSpec => ({
    checkbox: true,
    label,
    help,
    value: () => group[name],
    toggle: (isChecked) => changeGroup(group, { [name]: isChecked }),
  })
  // The kept key joins field and group, such as `group-limit-7`, so that texts of two fields or
  // two groups do not mix. Empty values are allowed because clearing is how a description or limit
  // is removed.
  const field = (name: string) => ({
    submitOnBlur: true,
    allowEmptyValue: true,
    keptAs: `group-${name}-${group.id}`,
  })
  return [
    ...iconAndColorItems(group),
    { subheader: _('Description') },
    {
      ...field('description'),
      content: true,
      label: _('Description'),
      defaultValue: group.description,
      submit(text) {
        // Its menu has closed with it, which sends what the field holds.
        if (!services.cardGroupStore.exists(group.id)) return offerTextOfGroup(text)
        // An emptied description is stored as null, not as an empty string.
        return changeGroup(group, { description: text || null })
      },
    },
    tick('always_show_description', _('Always show description')),
    tick(
      'show_flow_indicator',
      _('Show flow indicator'),
      _('This will add arrows pointing to the right as the background of the group header'),
    ),
    tick(
      'is_creation_hidden',
      _('Hide card creation button'),
      _('Indicate in which groups you want the cards to be created'),
    ),
    { subheader: _('Maximum number of cards'), help: _('A red alert will appear if you cross the limit') },
    {
      ...field('limit'),
      input: true,
      inputType: 'number',
      label: _('Maximum number of cards'),
      defaultValue: group.max_cards_limit,
      // A null limit is passed on as it is and takes the limit away.
      submit: (limit: number | null) => changeGroup(group, { max_cards_limit: limit }),
    },
  ]
}

export function dateItems(group: CardGroup): MenuItemSpec[] {
  // Both dates share this builder; `name` picks the property that is read as well as the one
  // written.
  const section = (name: 'start_date' | 'end_date', label: string): MenuItemSpec[] => [
    '--',
    { subheader: label },
    {
      datepicker: true,
      label,
      defaultValue: group[name] ? dayjs(group[name]).toDate() : null,
      select: (date) => changeGroup(group, { [name]: dayOf(date) }),
    },
  ]
  return [
    {
      desc: _(
        'Pick dates for this group to make it appear in the calendar view and use it in some analytics graph like the burndown charts',
      ),
      big: true,
    },
    ...section('start_date', _('Start date')),
    ...section('end_date', _('End date')),
  ]
}

export function subscriptionItems(group: CardGroup): MenuItemSpec[] {
  const { cardGroupActions, cardGroupSubscriptionStore } = services
  const toggle = { icon: 'bell', offline: false, action: () => cardGroupActions.toggleSubscribed(group) }
  // A function, so the state is read when the menu asks. It bars subscribing to an archived group
  // and enabling card notifications there; unsubscribing and disabling stay possible.
  const isArchived = () => group.is_archived
  if (!cardGroupSubscriptionStore.isSubscribed(group))
    return [{ ...toggle, label: _('Subscribe'), disabled: isArchived }]

  const choice = (label: string, value: boolean) => ({
    label,
    // A missing subscription record or an unset flag counts as false, which marks "Disabled".
    selected: () => !!cardGroupSubscriptionStore.getForGroup(group)?.notify_card_changes === value,
    // Both choices run the same toggle and `value` is not sent, so the action is right only for
    // the choice that is not selected at the time.
    action: () => cardGroupActions.toggleCardNotifications(group),
  })
  return [
    { ...toggle, label: _('Unsubscribe') },
    {
      label: _('Card notifications'),
      icon: 'bi-card-text',
      offline: false,
      submenu: [
        { desc: _('Whether to be notified of changes to cards in this group') },
        { ...choice(_('Enabled'), true), disabled: isArchived },
        choice(_('Disabled'), false),
      ],
    },
  ]
}
