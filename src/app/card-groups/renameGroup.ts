import { alerting } from '@/app/common/records/write'
import type { SaveRefused } from '@/app/common/text'
import { services } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type { CardGroup } from '@/services/records'
import { offerTextOfGroup } from '@/app/common/text/offerTypedText'

/** Names the field for a group's title, wherever it is edited. */
export const groupTitleName = (group?: CardGroup | null): string => `group-title-${group?.id}`

/** Saves what a text composer holds as the name of a group. Refused, it returns there unless the group has gone. */
export function renameGroup(group: CardGroup, title: string, refused: SaveRefused): void {
  if (title === group.title) return
  const { cardGroupActions, cardGroupStore } = services
  const giveBack: OnFailure = (failure) => {
    if (failure.status === 404 || !cardGroupStore.exists(group.id)) return offerTextOfGroup(title)
    alerting()(failure)
    refused()
  }
  void cardGroupActions.update(group, { title }, giveBack)
}
