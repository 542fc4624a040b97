import { computed, shallowRef, watch } from 'vue'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { useTabFiles } from '@/app/common/files/useTabFiles'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { RequestForm } from '@/services/records'
import { answersIn, missingFields } from '../answers'
import { formToAttributeGroup } from '../RequestFormAttributeGroup'

/** The fields of a form, and what is being filled into them. */
export function useAnswers(form: () => RequestForm) {
  const { cardGroupTypeStore, swalService } = useServices()

  function fieldsOfForm() {
    // Visitors have never loaded the workspace, so the form brings the types of its choices along.
    for (const { attribute } of form().fields) {
      const groupType = attribute?.group_type
      if (groupType && !cardGroupTypeStore.exists(groupType.id)) cardGroupTypeStore.insert({ ...groupType })
    }
    return formToAttributeGroup(form())
  }

  const fields = shallowRef(fieldsOfForm())
  // The copy on this device may be older than the server's, which comes while the form is shown.
  watch(
    () => JSON.stringify(live(form()).fields),
    () => (fields.value = fieldsOfForm()),
  )
  const values = shallowRef<FieldOwner>({ attributes: [] })
  const wasChecked = shallowRef(false)

  const collect = () => answersIn(fields.value, live(values.value))
  /** Marked from the first attempt to send until they are answered. */
  const missing = computed(() => (wasChecked.value ? missingFields(form(), collect()) : []))

  /** Leads to the first required field without an answer, or else to what is mistyped. */
  function check(within: HTMLElement): boolean {
    wasChecked.value = true
    const [first] = missing.value
    if (!first) {
      const mistyped = within.querySelector<HTMLInputElement>(
        'input:is([type=email], .attribute-type-input-form):invalid',
      )
      return mistyped?.reportValidity() ?? true
    }
    const field = within.querySelector(`[data-attribute-id="${first.id}"]`)
    const lead = () => {
      field?.querySelector<HTMLElement>('input, textarea, button:not(.field-hint)')?.focus()
      field?.scrollIntoView({ block: 'center' })
    }
    swalService.error(_('Missing required field: ') + first.label).then(lead, lead)
    return false
  }

  function start(given: FieldOwner = { attributes: [] }): void {
    values.value = given
    wasChecked.value = false
  }

  /** Takes the files among the answers that `current` gives through a reload. */
  const keepFiles = (name: string, current: () => FieldOwner | undefined): void =>
    useTabFiles(
      name,
      () =>
        (current()?.attributes ?? []).flatMap(({ id, value }) =>
          (Array.isArray(value) ? value : [])
            .filter((item) => item instanceof File)
            .map((file): [number, File] => [id, file]),
        ),
      (id, file) => {
        const field = fields.value.get(id)
        if (field) fields.value.appendObjAttribute(values.value, field, file)
      },
    )

  return { fields, values, missing, collect, check, start, keepFiles }
}
