import { computed, toRef } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Card, CardGroup } from '@/services/records'
import type { FieldPlace } from '../../fieldComponents'
import { cmp } from '../../values'

/** The group type behind a field, once it is loaded, and those of its groups that the object is in. */
export function useFieldGroups(props: FieldPlace) {
  const { cardGroupStore, cardGroupTypeStore, projectStore } = useServices()
  const card = () => props.obj as Partial<Card>
  const typeId = props.attribute.group_type_id

  const project = props.project ?? projectStore.tryGet(card().project_id)
  // Without its type the field shows no groups, which says enough.
  if (typeId) void cardGroupTypeStore.loader().get(project, typeId)
  const groupType = toRef(() => live(cardGroupTypeStore).tryGet(typeId))

  const groups = computed(() => {
    const { id, groups = [] } = live(card())
    // What is no card, such as a request, brings its groups whole.
    const held = groups.flatMap(
      (group) => live(cardGroupStore).tryGet(group.id) ?? (id ? [] : (group as CardGroup)),
    )
    return held
      .filter(({ type_id, is_archived }) => type_id === groupType.value?.id && !is_archived)
      .sort((a, b) => cmp(a.title, b.title))
  })
  return { groupType, groups }
}
