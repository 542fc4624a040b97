import { computed, shallowRef } from 'vue'
import { alerting, type OnRefused } from '@/app/common/records/write'
import type { FieldProps } from '../fieldComponents'

type Send = (done: () => void, failed: OnRefused) => void

/** What the widget shows until the server has answered. */
interface Ahead<Value> {
  shown: Value | null
}

/**
 * How a widget writes its value. Each write answers whether it was saved. After a refusal the user has been told why,
 * and `value` is the stored one again.
 */
export function useFieldWrite<Value>(props: FieldProps<Value>) {
  const ahead = shallowRef<Ahead<Value>>()
  const running = shallowRef(0)

  async function perform(send: Send, expected?: Ahead<Value>): Promise<boolean> {
    if (expected) ahead.value = expected
    running.value++
    const isSaved = await new Promise<boolean>((resolve) =>
      send(
        () => resolve(true),
        alerting(() => resolve(false)),
      ),
    )
    running.value--
    if (ahead.value === expected) ahead.value = undefined
    return isSaved
  }

  const change =
    (operation: 'setObjAttribute' | 'appendObjAttribute' | 'popObjAttribute') =>
    (value: unknown, expected?: Ahead<Value>) =>
      perform(
        (...ends) => props.attributeGroup[operation](props.obj, props.attribute, value, ...ends),
        expected,
      )

  return {
    value: computed(() => (ahead.value ? ahead.value.shown : (props.value ?? null))),
    isWriting: computed(() => running.value > 0),
    set: change('setObjAttribute'),
    append: change('appendObjAttribute'),
    pop: change('popObjAttribute'),
    /** Shows the field empty at once. */
    clear: () =>
      perform((...ends) => props.attributeGroup.clearObjAttribute(props.obj, props.attribute, ...ends), {
        shown: null,
      }),
  }
}
