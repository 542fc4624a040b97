import { shallowRef, watch, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { FieldPlace } from '../fieldComponents'
import { useDefinition } from './useDefinition'

/** What the object holds in the field, or what the server answers for fields that it computes when asked. */
export function useFieldValue(props: FieldPlace, isWanted = true): Readonly<Ref<unknown>> {
  const value = shallowRef<unknown>()
  const screen = useScreen()
  if (!isWanted || useServices().attributeTypes.get(props.attribute.type)?.noAttributeValue) return value

  const field = useDefinition(props)
  // A card gets a new field set at each of its changes, which is no reason to ask the server again.
  // Another outside source is one.
  watch(
    [() => props.obj, () => field.value.options?.url],
    ([obj], _before, onCleanup) => {
      let isCurrent = true
      const take = (answer: unknown) => isCurrent && (value.value = answer)
      const stop = props.attributeGroup.watchObjAttributeValue(screen, obj, props.attribute, take)
      onCleanup(() => {
        isCurrent = false
        stop()
      })
    },
    { immediate: true },
  )
  return value
}
