/*
 * Checks that markers in double braces survive reading and writing unchanged, be it in text, code,
 * emphasis or addresses, while the Markdown around them is still parsed.
 */
import { expect, test } from 'vitest'
import { keepingMarkers } from './keepingMarkers'
import { getMarkdownParser } from './reader'
import { getSchema } from './schema'
import { markdownSerializer } from './writer'

const { reader, writer } = keepingMarkers({
  reader: getMarkdownParser(getSchema()),
  writer: markdownSerializer,
})

test.each([
  ['{{Due date [x]}} and \\[x\\]', '{{Due date [x]}} and [x]'],
  ['{{_id_}}, {{a*b}} or {{c*d}} {{`e` \\ &amp;}}', '{{_id_}}, {{a*b}} or {{c*d}} {{`e` \\ &amp;}}'],
  ['**{{Size*}}** `{{a_b}}` {{1}}', '{{Size*}} {{a_b}} {{1}}'],
  ['[Open **it**]({{Link (web)}}) ![{{Name*}}]({{Photo 1}})', 'Open it '],
])('%s comes back as it was', (markdown, shown) => {
  const doc = reader.parse(markdown)
  // A picture adds nothing to the text, hence 'Open it ' with its blank at the end.
  expect(doc.textContent).toBe(shown)
  expect(writer.serialize(doc)).toBe(markdown)
})
