import { computed } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { useTextOfGroups } from '@/app/card-groups/useTextOfGroups'
import type { ListGroups } from '../cardEditing'
import { useCardSource } from '../cardSource'

/** Names the place of new cards, so that an unfinished title comes back there. */
export function useTypedCard(groups: () => ListGroups) {
  const { edit } = useCardSource()
  // The groups of a field's values get other ids each time.
  const placeOf = (group: ListGroups[number]) =>
    group && isDynamic(group) ? `${group.attribute_id}=${group.title}` : (group?.id ?? '')
  const name = computed(() => ['card', edit?.parentId, ...groups().map(placeOf)].join('-'))
  useTextOfGroups(() => name.value, groups())
  return name
}
