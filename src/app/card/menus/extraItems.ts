/*
 * Builds one section of a card's menu: print, favourite, sharing, recurrence and request. Options,
 * rights and the card's state are read when the section is built, and an entry whose condition
 * fails stays in the list as a falsy value. The item builders above only describe what to show;
 * the services act when the user chooses.
 */
import type { MenuItemSpec, Section } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { SharingEditorMenu } from '@/app/project/sharing'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { onlineItem, type CardMenu } from './cardMenu'
import { requestItem } from './requestItem'

function favouriteItem(card: Card): MenuItemSpec {
  // One action serves both labels, so only the label and icon depend on whether the card is pinned
  // now.
  const toggle = () => services.cardActions.togglePin(card)
  return card.is_pinned
    ? onlineItem(_('Remove from favorites'), 'star', toggle)
    : onlineItem(_('Add to favorites'), 'star-o', toggle)
}

function sharingItem({ id }: Card): MenuItemSpec {
  const params = { object_id: id, object_type: 'card' }
  return {
    ...onlineItem(_('Get shareable link'), 'share-alt'),
    submenu: [{ component: SharingEditorMenu, params, backAfterAction: true }],
  }
}

function recurringItem({ id, groups }: Card): MenuItemSpec {
  const task = { template_id: id, groups: groups.map((group) => group.id) }
  const { config: submenu, options } = services.projectTaskActions.buildEditorMenuSpec(task)
  return { ...onlineItem(_('Make this card recurring'), 'refresh fa-rotate-90'), submenu, options }
}

/** What can be made of a card without changing it. */
export function extraItems({ card, project, options, isInUse }: CardMenu): Section {
  const { currentUser, rolePermissions } = services
  // A template gets no favourite, link or recurrence. requestItem gets the same flag, but can
  // still offer to delete a request that exists.
  const isReal = isInUse && !project.is_template
  return [
    options.showPrint && { label: _('Print'), icon: 'print', action: () => window.print() },
    isReal && currentUser.isAuthenticated() && favouriteItem(card),
    isReal && !options.hideShareableLink && rolePermissions.canManageMembers(project) && sharingItem(card),
    isReal &&
      !options.hideMakeReccuring &&
      rolePermissions.canManageRecurring(project) &&
      recurringItem(card),
    !options.hideRequest && requestItem(card, project, isReal),
  ]
}
