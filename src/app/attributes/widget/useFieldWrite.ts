import { computed, shallowReactive, shallowRef } from 'vue'
import { alerting, type OnRefused } from '@/app/common/records/write'
import type { FieldOwner } from '../descriptor'
import type { FieldPlace, FieldProps } from '../fieldComponents'

type Send = (done: () => void, failed: OnRefused) => void

/** What the widget shows until the server has answered. */
interface Ahead<Value> {
  shown: Value | null
}

/** Kept by object and field, so that a widget shows what its editor sends, also when that has closed. */
const aheadOf = new WeakMap<FieldOwner, Map<number | string, Ahead<unknown>>>()

function aheadIn({ obj }: FieldPlace) {
  if (!aheadOf.has(obj)) aheadOf.set(obj, shallowReactive(new Map()))
  return aheadOf.get(obj)!
}

const keyOf = ({ attribute }: FieldPlace) => attribute.id || attribute.name

/**
 * How a widget writes its value. Each write answers whether it was saved. After a refusal the user has been told why,
 * and `value` is the stored one again.
 */
export function useFieldWrite<Value>(props: FieldProps<Value>) {
  const running = shallowRef(0)

  async function perform(send: Send, expected?: Ahead<Value>): Promise<boolean> {
    const [ahead, key] = [aheadIn(props), keyOf(props)]
    if (expected) ahead.set(key, expected)
    running.value++
    const isSaved = await new Promise<boolean>((resolve) =>
      send(
        () => resolve(true),
        alerting(() => resolve(false)),
      ),
    )
    running.value--
    if (ahead.get(key) === expected) ahead.delete(key)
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
    value: computed(() => {
      const ahead = aheadIn(props).get(keyOf(props)) as Ahead<Value> | undefined
      return ahead ? ahead.shown : (props.value ?? null)
    }),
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
