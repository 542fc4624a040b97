import { shallowRef } from 'vue'
import type { FieldProps } from '../fieldComponents'

/** What the server offers for a field, once `loadChoices` has been answered, or null if it failed. */
export function useOffered<Choice>(props: FieldProps) {
  const choices = shallowRef<Choice[] | null>()

  function loadChoices(): void {
    choices.value = undefined
    props.attributeGroup.getAttributeChoices(props.obj, props.attribute, (offered, hasFailed) => {
      choices.value = hasFailed ? null : (offered as Choice[])
    })
  }

  return { choices, loadChoices }
}
