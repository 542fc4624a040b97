import { defineComponent, h, shallowRef, type Component, type VNode } from 'vue'
import { focusFirst, frames, passFocusTo } from '../layers/focus'
import LoadFailure from './LoadFailure.vue'
import LoadingMark from './LoadingMark.vue'
import { neededOffline } from './prefetch'
import { reloadIfReplaced } from './reloadIfReplaced'

interface LazyOptions {
  /**
   * Shows while the code is on its way, with the props and events of the component. Null: nothing does. The slot
   * "placeholder" takes its place.
   */
  placeholder?: Component | null
  /** False for what is of no use without the server: it isn't fetched ahead. */
  offline?: boolean
}

/**
 * A component whose code is fetched when it first shows, or earlier if the page is idle. When the code fails to
 * arrive, it says so and can be tried again. Props, events, slots and a template ref reach the real component.
 *
 * Make it where a module is read, never in a function or in `<script setup>`: it is remembered for good.
 */
export function lazy<C extends Component>(
  loader: () => Promise<{ default: C }>,
  { placeholder = LoadingMark, offline = true }: LazyOptions = {},
): C {
  const loaded = shallowRef<Component>()
  const load = async () => void (loaded.value ??= (await loader()).default)
  if (offline) neededOffline(load)

  return defineComponent({
    inheritAttrs: false,
    setup(_props, { attrs, slots, expose }) {
      const inner = shallowRef<object>()
      const hasFailed = shallowRef(false)
      const fetch = () => {
        hasFailed.value = false
        load().catch(() => (hasFailed.value = true))
      }
      const retry = () => {
        // The pressed button goes.
        focusFirst(document.activeElement?.closest<HTMLElement>(frames))
        void reloadIfReplaced().then(fetch)
      }
      const isLate = !loaded.value
      if (isLate) fetch()
      expose(
        new Proxy(
          {},
          {
            get: (_, key) => inner.value && (Reflect.get(inner.value, key) as unknown),
            has: (_, key) => !!inner.value && key in inner.value,
          },
        ),
      )
      const onVnodeMounted = isLate ? ({ el }: VNode) => passFocusTo(el as Node) : undefined
      return () => {
        if (loaded.value) return h(loaded.value, { ...attrs, ref: inner, onVnodeMounted }, slots)
        if (hasFailed.value) return h(LoadFailure, { onRetry: retry })
        return slots.placeholder ? slots.placeholder() : placeholder && h(placeholder, attrs)
      }
    },
  }) as unknown as C
}
