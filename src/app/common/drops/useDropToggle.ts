import { onBeforeUnmount, shallowRef, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import { useScreen, type Screen } from '@/app/screen'
import type { Off } from '@/store/emitter'
import { screenSize } from '../browser/screenSize'
import type { Drop } from './drop'
import type { DropConfig } from './dropConfig'

export interface DropToggleProps {
  dropConfig?: DropConfig
  /** Runs while the drop is open; `changed` places the drop again. The answer stops it. */
  dropWatchers?: (changed: () => void) => Off
}

/** Lets an element open and close a drop: by clicks and, where `openOn` asks for it, under the mouse. */
export function useDropToggle(
  props: DropToggleProps,
  element: Ref<HTMLElement | null>,
  make: (target: HTMLElement, screen: Screen) => Drop | undefined,
  tell: { opened: (drop: Drop) => void; closed: () => void },
) {
  const { dropdown } = useServices()
  const screen = useScreen()
  const isOpen = shallowRef(false)
  let drop: Drop | undefined
  let stopWatchers: Off | undefined

  function stop() {
    stopWatchers?.()
    stopWatchers = undefined
  }
  onBeforeUnmount(stop)

  function open() {
    const made = element.value && make(element.value, screen)
    if (!made) return
    drop = made
    const opened = () => {
      isOpen.value = true
      stopWatchers = props.dropWatchers?.(() => dropdown.updateOnNextFrame(made))
      tell.opened(made)
    }
    made.on('open', opened)
    made.on('close', () => {
      isOpen.value = false
      stop()
      tell.closed()
    })
    if (made.isOpened()) opened()
  }

  const current = () => (drop?.element && !drop.isEnding ? drop : undefined)

  function toggle() {
    const drop = current()
    if (!drop) open()
    else if (drop.isOpened()) drop.close()
    else if (!drop.isComing) dropdown.updateOnNextFrame(drop, true)
  }

  const opensOnHover = ({ pointerType }: PointerEvent) =>
    props.dropConfig?.openOn === 'hover' && pointerType === 'mouse' && !screenSize.isXS()

  const listeners = {
    click(event: PointerEvent) {
      event.preventDefault()
      event.stopPropagation()
      // Who moves to the button to click it has opened the drop on the way.
      if (!(opensOnHover(event) && current()?.isOpened())) toggle()
    },
    pointerenter(event: PointerEvent) {
      if (opensOnHover(event) && !current()) open()
    },
  }
  return { isOpen, listeners, open, current }
}
