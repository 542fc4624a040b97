/*
 * Mounts the text composer on its own, with the amount of text and the active editor chosen by the
 * query of the address.
 */
import { createApp } from 'vue'
import '@/app/common'
import { Hotkeys } from '@/app/common/hotkeys/hotkeys'
import { ContentComposer } from '@/app/common/text'
import '@/app/common/withCards'
import { replaceService } from '@/app/registry'
import '@/styles/tokens.css'
import '@/styles/base.css'

const query = new URLSearchParams(location.search)
const sentence = 'The printer needs **all prices** and the [final pictures](https://example.org) *soon*. '
/**
 * Ten words times five make 50 a paragraph, so `words=1000` gives 20 paragraphs; without `words`
 * the text is empty.
 */
const content = Array.from(
  { length: Number(query.get('words')) / 50 },
  (_, index) => ['', '* ', '> ', ''][index % 4] + sentence.repeat(5),
).join('\n\n')

replaceService('hotkeys', new Hotkeys())
const options = { defaultActiveEditor: query.get('editor'), draftDelay: 200 }
createApp(ContentComposer, { content, options }).mount('main')
