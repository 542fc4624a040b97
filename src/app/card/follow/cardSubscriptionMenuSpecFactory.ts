/*
 * Builds the menu in which a user subscribes to a card and sees, adds or deletes its reminders.
 * The items come in two parts, subscription first and reminders after it, and are made from the
 * stores whenever the menu asks for them. Opening it loads the card's reminders, and the watched
 * stores tell it about changes. Changes made by the user go through `cardActions`.
 */
import dayjs from '@/app/common/dates/dayjs'
import { lazy } from '@/app/common/lazy'
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { enumerate } from '@/app/common/text/enumerate'
import { _, _n } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, CardReminder } from '@/services/records'
import { reminderRecap } from './reminderRecap'
import './reminderItem.css'

declare module '@/app/registry' {
  interface Services {
    cardSubscriptionMenuSpecFactory: typeof cardSubscriptionMenuSpecFactory
  }
}

const ReminderEditorMenu = lazy(() => import('./ReminderEditorMenuComponent.vue'))

function subscriptionItems(card: Card): MenuItemSpec[] {
  const { cardActions, cardGroupSubscriptionStore, cardSubscriptionStore } = services
  // Groups through which the card is followed. These titles are read once for each set of items,
  // while `isOwn` asks the store at every call.
  const titles = cardGroupSubscriptionStore.getAllForCard(card, true).map(([, { title }]) => title ?? '')
  const isOwn = () => cardSubscriptionStore.isSubscribed(card)
  return [
    {
      label: _('Subscribed'),
      checkbox: true,
      // A subscription through a group ticks the box as well, and disables it, since it can't be
      // ended from the card.
      value: () => isOwn() || titles.length > 0,
      isDisabled: titles.length > 0,
      // The action toggles, so it must run only if the wanted state differs from the present one.
      // Ticking a card that is already subscribed would otherwise unsubscribe it.
      toggle: (checked) => checked !== isOwn() && cardActions.toggleSubscribed(card),
    },
    {
      enabled: () => titles.length > 0,
      classes: 'mod-group-subscribed',
      desc: _n(
        'You are subscribed to this card because you have enabled card notifications in {group} group which contains this card.',
        'You are subscribed to this card because you have enabled card notifications in {group} groups which contain this card.',
        titles.length,
        { group: enumerate(titles) },
      ),
    },
    { desc: _('Subscribers receive notifications when something changes') },
  ]
}

function reminderItems(card: Card): MenuItemSpec[] {
  const { cardActions, cardModelStore, cardReminderStore, dateFormatter, projectStore, rolePermissions } =
    services
  const project = projectStore.tryGetForCard(card)
  // Without a loaded workspace there is nothing to check the right against, so nothing can be
  // managed.
  const mayManage = !!project && rolePermissions.isAllowedInProject(project, 'project', 'MANAGE_REMINDERS')
  // Reminder dates are UTC without saying so. Parsed as local time, they would be off by the
  // user's offset.
  const dateOf = ({ reminding_date }: CardReminder) => dayjs.utc(reminding_date).local()

  const listed = cardReminderStore
    .getActive(card)
    .sort((a, b) => dateOf(a).diff(dateOf(b)))
    .map((reminder): MenuItemSpec => ({
      icon: 'bell',
      label: dateFormatter.fromNow(dateOf(reminder)),
      classes: 'mod-reminder',
      small: reminderRecap(
        reminder,
        reminder.attribute_id ? cardModelStore.getCardAttribute(card, reminder.attribute_id) : undefined,
      ),
      buttons: [
        {
          icon: 'trash',
          classes: 'mod-trash',
          tooltip: _('Delete'),
          // Those who may not manage reminders still see the list, without being able to delete
          // from it.
          enabled: () => mayManage,
          action: () => cardActions.deleteReminder(card, reminder),
          noCloseAfterAction: true,
        },
      ],
    }))
  const add: MenuItemSpec = {
    label: _('Add reminder'),
    icon: 'plus',
    offline: false,
    submenu: [{ component: ReminderEditorMenu, params: { card }, backAfterAction: true }],
  }
  // The separators belong to their sections, so a section that is left out leaves no stray line
  // behind.
  return [
    ...(listed.length ? ['--' as const, { subheader: _('Reminders') }, ...listed] : []),
    ...(mayManage ? ['--' as const, add] : []),
  ]
}

/** The menu behind the bell of a card. */
export function cardSubscriptionMenuSpecFactory(card: Card): MenuSpec {
  const { cardGroupSubscriptionStore, cardReminderStore, cardSubscriptionStore } = services
  return {
    // The items are built in the inner function, so each call reads the current titles, reminders
    // and rights.
    config: () => () => [...subscriptionItems(card), ...reminderItems(card)],
    options: {
      watch: combinedWatch(card, cardReminderStore, cardSubscriptionStore, cardGroupSubscriptionStore),
      // `loaded` is called after a failure too, so the menu doesn't go on waiting and can show
      // what the store holds.
      fetchData: (loaded) => cardReminderStore.loader().loadForCard(card).then(loaded, loaded),
    },
  }
}
