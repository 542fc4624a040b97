import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { fieldTerm, ownTerms, stateTerm } from '@/app/common/vql'
import { services } from '@/app/registry'

/** Hears of the piece of query text that was chosen. */
export type Append = (term: string) => void

export const choice = (label: string, term: string, append: Append) => ({ label, action: () => append(term) })

const again = { resetAfterAction: true }
const after: object = { ...again, afterSubmit: again }

/**
 * After a choice or a typed value, at whatever depth, the menu is back at its first panel: several filters can be added
 * in a row.
 */
export function resetting(item: MenuItemSpec): MenuItemSpec {
  if (typeof item === 'string') return item
  const submenu = Array.isArray(item.submenu) ? (item.submenu as MenuItemSpec[]).map(resetting) : item.submenu
  return { ...item, submenu, ...after } as MenuItemSpec
}

export const yesOrNo = (name: string, append: Append): MenuItemSpec[] => [
  choice(_('Yes'), fieldTerm(name, '=', 'yes'), append),
  choice(_('No'), fieldTerm(name, '=', 'no'), append),
]

export const ownItem = (append: Append): MenuItemSpec => ({
  label: _('For me'),
  submenu: [
    choice(_('Assigned or mentionned in any fields or comments'), ownTerms.involved, append),
    choice(_('Assigned in any fields'), ownTerms.assigned, append),
    choice(_('Mentionned'), ownTerms.mentioned, append),
    choice(_('Subscribed to'), ownTerms.subscribed, append),
    choice(_('Created by me'), ownTerms.created, append),
  ],
})

export const stateItem = (append: Append): MenuItemSpec => ({
  label: _('State'),
  submenu: services.cardStateStore
    .getBuiltinStates()
    .map(({ id, label }) => choice(label, stateTerm(id), append)),
})

export const sharedItem = (append: Append): MenuItemSpec => ({
  label: _('Has shareable link'),
  submenu: yesOrNo('shared', append),
})
