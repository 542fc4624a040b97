import { toRef, type Ref } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Attribute } from '@/services/records'
import type { FieldPlace } from '../fieldComponents'

/** The field's definition, read anew when it changes: with its card type, or in a set that lives in memory. */
export function useDefinition(props: FieldPlace): Readonly<Ref<Attribute>> {
  const { cardModelStore } = useServices()
  return toRef(() => {
    live(cardModelStore)
    live(props.attributeGroup)
    return live(props.attribute)
  })
}
