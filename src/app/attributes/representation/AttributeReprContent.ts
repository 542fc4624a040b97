import { defineAsyncComponent, h, type FunctionalComponent } from 'vue'
import { Icon } from '@/app/common/icons'
import { _ } from '@/app/common/translation'
import type { ReprComponent } from './reprWidget'

/** Field types are there from the start, and what reads Markdown comes with the first long text. */
const PlainText = defineAsyncComponent(async () => {
  const { textFormatter } = await import('@/app/common/text/textFormatter')
  const draw: FunctionalComponent<{ text: string }> = ({ text }) =>
    h('p', textFormatter.convertMarkdownToPlainText(text))
  draw.props = ['text']
  return draw
})

/** The beginning of a long text, without its markup. */
export const AttributeReprContent: ReprComponent = ({ value }) => {
  if (!value) return
  return h('span', { class: 'attribute-repr-content' }, [
    h(PlainText, { text: value as string }),
    h(
      'button',
      { type: 'button', class: 'icon-button expand', 'aria-label': _('Open') },
      h(Icon, { name: 'expand' }),
    ),
  ])
}
AttributeReprContent.props = ['widgets', 'value']
