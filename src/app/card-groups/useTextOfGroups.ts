import { onBeforeUnmount } from 'vue'
import { offerTextOfGroup } from '@/app/common/text/offerTypedText'
import { unsavedTexts } from '@/app/common/text/composing/unsavedTexts'
import { useServices } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import { session } from '@/store/session'

/**
 * What is being typed under a name belongs to these groups. When its field goes because one of them was deleted or
 * archived, the text is offered for copying.
 */
export function useTextOfGroups(name: () => string, groups: readonly (CardGroup | null | undefined)[]): void {
  const { cardGroupStore } = useServices()
  const isInUse = (group: (typeof groups)[number]) => cardGroupStore.tryGet(group?.id)?.is_archived === false
  // Some groups are made up for a view, and never stored.
  const held = groups.filter(isInUse)
  const { number } = session

  onBeforeUnmount(() => {
    const text = unsavedTexts.get(name())?.trim()
    if (!text || session.number !== number || held.every(isInUse)) return
    unsavedTexts.delete(name())
    offerTextOfGroup(text)
  })
}
