import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ListGroups } from '@/app/view-modes/cardEditing'
import type { Card, CardGroup } from '@/services/records'

/** In the order of their weight: only the first kind that applies is told. */
const messages = {
  outside: (groups: string) =>
    _("You can't move cards that don't belong to this board inside {groups}.", { groups }),
  archived: (groups: string) => _('{groups} archived.', { groups }),
  alreadyIn: (groups: string) => _('This card is already in {groups}.', { groups }),
  notAllowed: (groups: string) => _("You don't have permissions to move cards inside {groups}.", { groups }),
  alreadyAssigned: (groups: string) => _('{groups} already assigned to this card.', { groups }),
}

type Reason = keyof typeof messages

function reasonOf(
  group: CardGroup | null,
  origin: CardGroup | null | undefined,
  card: Card,
): Reason | undefined {
  const { boardContext, rolePermissions } = services
  if (!group) return
  if (isDynamic(group)) {
    const isHeld = group.getCardStore(true, true)?.exists(card.id)
    return isHeld && origin && origin.id !== group.id ? 'alreadyAssigned' : undefined
  }
  if (group.scope === 'card' && card.parent_id !== boardContext.getBoard().id) {
    return 'outside'
  }
  const project = boardContext.getProject()
  if (!rolePermissions.isAllowedInProject(project, 'card_group', 'MOVE_CARDS', group.id)) return 'notAllowed'
  if (group.id === origin?.id) return
  if (group.is_archived) return 'archived'
  return card.groups.some(({ id }) => id === group.id) ? 'alreadyIn' : undefined
}

/** Why a list cannot take a card that is dragged out of another one (or out of itself). */
export function refusalOf(target: ListGroups, source: ListGroups, card: Card): string | undefined {
  const titles = new Map<Reason, string[]>()
  target.forEach((group, level) => {
    const reason = reasonOf(group, source[level], card)
    if (reason) titles.set(reason, [...(titles.get(reason) ?? []), group!.title])
  })
  const reason = (Object.keys(messages) as Reason[]).find((reason) => titles.has(reason))
  return reason && messages[reason](titles.get(reason)!.join(` ${_('and')} `))
}

/** Whether a card meets the rules of groups, by their ids. */
export type Validity = Partial<Record<string, boolean>>

interface RowMove {
  group: CardGroup
  origin: CardGroup | null
  validity?: Validity
}

/** The same for a block of a table, which has one group and stands under its title. */
export function rowRefusalOf(card: Card, { group, origin, validity }: RowMove): string | undefined {
  const reason = reasonOf(group, origin, card)
  if (reason === 'archived') return _('This group is archived.')
  if (reason === 'alreadyIn') return _('This card is already in this group.')
  if (reason) return messages[reason](group.title)
  if (group.id !== origin?.id && validity?.[group.id] === false) {
    return _('This card does not meet the validation rule for this group')
  }
}
