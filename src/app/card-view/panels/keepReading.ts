import { useIntersectionObserver } from '@vueuse/core'
import { nextTick, watch, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import type { Panels } from './usePanels'

const writing = ':is(input, textarea, [contenteditable]):focus'

/**
 * A phone that is turned shows tabs in place of what stood below each other, or the other way round, from the top of
 * the card. What was read stays in view, and what is written keeps itself there.
 */
export function keepReading(contents: Ref<HTMLElement[] | null>, panels: Panels): void {
  const { screensize } = useServices()
  /** The one in the middle of the screen. */
  let read: string | undefined

  useIntersectionObserver(
    contents,
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        const { panel } = (target as HTMLElement).dataset
        if (isIntersecting) read = panel
        else if (read === panel) read = undefined
      }
    },
    { rootMargin: '-50% 0px' },
  )
  watch(
    () => screensize.isXS(),
    async () => {
      const name = read
      if (!name || contents.value?.some((content) => content.querySelector(writing))) return
      panels.select(name)
      await nextTick()
      contents.value?.find(({ dataset }) => dataset.panel === name)?.scrollIntoView()
    },
  )
}
