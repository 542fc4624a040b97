import { h, type FunctionalComponent } from 'vue'
import type { TrustedHtml } from '../safe'

/** Shows a message with markup: `<TrustedText :of="_trust('…')" />`. Nothing else inserts markup of a message. */
const TrustedText: FunctionalComponent<{ of: TrustedHtml; tag?: string }> = ({ of, tag = 'span' }) =>
  h(tag, { innerHTML: of.html })

TrustedText.props = ['of', 'tag']

export default TrustedText
