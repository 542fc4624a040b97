import { h, ref, type FunctionalComponent, type VNode } from 'vue'
import type { EditorHotkey } from '../../rich-text/types'
import { lazy } from '../../lazy'
import MarkdownEditor from './MarkdownEditor.vue'

/** Counts how often its code has failed to arrive. */
export const failedLoads = ref(0)

interface EditorProps {
  text?: string
  label?: string
  hotkeys?: EditorHotkey[]
  focusOnLoad?: boolean
}

/** Takes what is typed before the editor is there. Without it, the keys would act on the card behind. */
const Meanwhile: FunctionalComponent<
  EditorProps,
  { change: [text: string]; replaced: [hadFocus: boolean] }
> = ({ text, label, hotkeys, focusOnLoad }, { emit }) =>
  h(MarkdownEditor, {
    ...{ text, hotkeys, focusOnLoad, 'aria-label': label },
    onChange: (typed: string) => emit('change', typed),
    onVnodeBeforeUnmount: ({ el }: VNode) => emit('replaced', el === document.activeElement),
  })
Meanwhile.props = ['text', 'label', 'hotkeys', 'focusOnLoad']
Meanwhile.emits = ['change', 'replaced']
Meanwhile.inheritAttrs = false

// Not fetched ahead: it is large, and without a connection the Markdown editor takes its place.
export const LazyRichTextEditor = lazy(
  () =>
    import('../../rich-text/RichTextEditor.vue').catch((failure: unknown) => {
      failedLoads.value++
      throw failure
    }),
  { offline: false, placeholder: Meanwhile },
)
