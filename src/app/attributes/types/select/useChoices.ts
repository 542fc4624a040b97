import { computed, shallowRef } from 'vue'
import { useServices } from '@/app/registry'
import type { FieldProps } from '../../fieldComponents'
import { useDefinition } from '../../widget/useDefinition'
import { useFieldWrite } from '../../widget/useFieldWrite'
import type { Choice } from '../../widgetOptions'

/** What a field offers, once `loadChoices` has been answered, or null if it failed; and what of it the object holds. */
export function useChoices(props: FieldProps) {
  const { attributeTypeSelectUtils: utils } = useServices()
  const field = useDefinition(props)
  const options = computed(() => utils.getOptions(field.value))
  const { value } = useFieldWrite(props)
  const choices = shallowRef<Choice[] | null>()

  return {
    field,
    options,
    choices,
    held: computed(() => utils.format(options.value, value.value)),
    loadChoices: () => {
      if (choices.value === null) choices.value = undefined
      utils.getChoices(props.attributeGroup, props.attribute, props.obj, (listed, hasFailed) => {
        choices.value = hasFailed ? null : listed
      })
    },
  }
}
