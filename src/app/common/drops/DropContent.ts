import { defineComponent, h, type PropType } from 'vue'
import { useScreen } from '@/app/screen'
import type { Drop } from './drop'

/** Shows a drop's content on a screen of its own, below the one that opened the drop. */
export const DropContent = defineComponent({
  props: { drop: { type: Object as PropType<Drop>, required: true } },
  setup({ drop }) {
    useScreen(drop.screen)
    return () => {
      const { content, props } = drop.shown
      return content && h(content, { ...props, onClose: () => drop.close() })
    }
  },
})
