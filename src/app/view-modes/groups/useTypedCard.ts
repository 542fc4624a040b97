import { computed, onBeforeUnmount } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { offerTextOfGroup } from '@/app/common/text/offerTypedText'
import { unsavedTexts } from '@/app/common/text/composing/unsavedTexts'
import { useServices } from '@/app/registry'
import { session } from '@/store/session'
import type { ListGroups } from '../cardEditing'
import { useCardSource } from '../cardSource'

/**
 * Names the place of new cards, so that an unfinished title comes back there. When the place goes because one of its
 * groups was deleted or archived, the title is offered for copying.
 */
export function useTypedCard(groups: () => ListGroups) {
  const { cardGroupStore } = useServices()
  const { edit } = useCardSource()
  // The groups of a field's values get other ids each time.
  const placeOf = (group: ListGroups[number]) =>
    group && isDynamic(group) ? `${group.attribute_id}=${group.title}` : (group?.id ?? '')
  const name = computed(() => ['card', edit?.parentId, ...groups().map(placeOf)].join('-'))
  const isInUse = (group: ListGroups[number]) => cardGroupStore.tryGet(group?.id)?.is_archived === false
  // Some groups are made up here, and never stored.
  const held = groups().filter(isInUse)
  const { number } = session

  onBeforeUnmount(() => {
    const text = unsavedTexts.get(name.value)?.trim()
    if (!text || session.number !== number || held.every(isInUse)) return
    unsavedTexts.delete(name.value)
    offerTextOfGroup(text)
  })
  return name
}
