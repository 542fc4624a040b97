/*
 * Tests the Markdown reader and writer as a pair: a text is parsed and serialized again, then
 * compared as a string, as HTML or by its words. The CommonMark examples give breadth, and the
 * table of pairs fixes the exact spelling of the output. The last tests build documents directly,
 * to reach combinations of marks that are hard to write by hand.
 */
import { createRequire } from 'node:module'
import MarkdownIt from 'markdown-it'
import type { Node } from 'prosemirror-model'
import { describe, expect, it } from 'vitest'
import { replaceService } from '@/app/registry'
import { markdown } from '../../text/markdown'
import type { EditorType } from '../types'
import { getMarkdownParser } from './reader'
import { getSchema } from './schema'
import { markdownSerializer } from './writer'

const schema = getSchema('comment')
/**
 * The schema and the parser get the same type, because the mention node exists only in a schema
 * whose type has mentions.
 */
const read = (text: string, type: EditorType = 'comment') =>
  getMarkdownParser(getSchema(type), type).parse(text)
/**
 * Taken off its object, so serialize has to work without `this`.
 */
const { serialize } = markdownSerializer
const rewritten = (text: string) => serialize(read(text))

describe('the examples of CommonMark', () => {
  const { tests } = createRequire(import.meta.url)('commonmark-spec') as { tests: { markdown: string }[] }
  // The examples print a tab as an arrow.
  const examples = tests.map((example) => example.markdown.replaceAll('→', '\t'))
  const renderer = new MarkdownIt('commonmark', { html: false, breaks: true })
  replaceService('baseUrl', { absolute: (url) => url })
  renderer.renderer.rules.image = markdown.renderer.rules.image
  const html = (text: string) => renderer.render(text)
  // The replacement is a picture's alt text and empty for other tags, so descriptions count as
  // words and markup doesn't. A text without words gives null on both sides, which still compares
  // as equal.
  const words = (text: string) =>
    html(text)
      .replace(/<img [^>]*?alt="([^"]*)"[^>]*>|<[^>]*>/g, '$1')
      .match(/\S+/g)

  it('keep their words, and a second pass changes nothing', () => {
    for (const example of examples) {
      // The first pass may change the spelling, but its result must be stable, or a text would
      // change each time it is opened and saved.
      const once = rewritten(example)
      expect(rewritten(once), example).toBe(once)
      expect(words(once), example).toEqual(words(example))
    }
  })

  // The others have tight lists, emphasis inside the same emphasis, a code block's language, and a few oddities.
  it('nearly all look as before', () => {
    const same = examples.filter((example) => html(rewritten(example)) === html(example))
    // A lower bound, so a change that makes more examples look alike still passes.
    expect(same.length).toBeGreaterThanOrEqual(593)
  })
})

it.each([
  ['- a\n- b', '* a\n\n* b'],
  ['9. a\n   b\n10. c', ' 9. a\n    b\n\n10. c'],
  ['> a\n>\n> b', '> a\n>\n> b'],
  ['a  \n\\- b\n\\: c\n1\\. d', 'a\n\\- b\n\\: c\n1\\. d'],
  ['#12 is done', '\\#12 is done'],
  ['```js\nlet a\n```', '```\nlet a\n```'],
  ['~~~\n```\n~~~', '````\n```\n````'],
  ['`` a`b ``', '`` a`b ``'],
  ['__a__ _b_ ~~c~~ due_date', '**a** *b* ~~c~~ due_date'],
  [
    '- [ ] a\n- [X] ~~b~~ ~c~~~\n- \\[x\\]\n\n[x] d',
    '* [ ] a\n\n* [X] ~~b~~ \\~c\\~\\~\\~\n\n* \\[x\\]\n\n\\[x\\] d',
  ],
  ['https://e.org/~ada', 'https://e.org/~ada'],
  ['https://e.org/__init__.py', 'https://e.org/\\_\\_init__.py'],
  ['[https://e.org](https://e.org) [a](<b c> "d")', '<https://e.org> [a](b%20c "d")'],
  ['![a *b*](c.png "say \\"x\\"")', `![a b](c.png 'say "x"')`],
  ['## For ＠ada.', '## For @ada.'],
])('writes %j as %j', (text, expected) => expect(rewritten(text)).toBe(expected))

it('reads mentions where they may stand', () => {
  // Nodes without a username answer an empty list, which flatMap drops.
  const mentionsIn = (doc: Node) =>
    doc.firstChild!.children.flatMap(({ attrs }) => (attrs.username as string) ?? [])
  // The last four must not count: a letter stands before the sign in 'a@b', and the others lie in
  // code, a link and a picture's description.
  const text = '@jane.doe. (@@designer) ＠zoë a@b `@code` [@link](x) ![@picture](x)'
  expect(mentionsIn(read(text))).toEqual(['jane.doe', '@designer', 'zoë'])
  expect(mentionsIn(read(text, 'default'))).toEqual([])
})

it('ends a bold address before what follows it', () => {
  const texts = [schema.text('https://e.org/a_b', [schema.marks.strong.create()]), schema.text(': c')]
  expect(serialize(schema.node('paragraph', null, texts))).toBe('**<https://e.org/a_b>**: c')
})

it('keeps bold and italics wherever they begin and end', () => {
  const { em, strong } = schema.marks
  const styles = [[], [em.create()], [strong.create()], [em.create(), strong.create()]]
  // Four styles with four texts each make 16 pieces, and the loop below tries all 4096 rows of
  // three.
  const pieces = styles.flatMap((marks) => ['a', '.', '_', ' b '].map((text) => schema.text(text, marks)))
  // Blanks are left out because the writer moves those at the ends of an emphasis outside it: a
  // bold ' b ' comes back with only the letter bold.
  const letters = (doc: Node) =>
    doc.firstChild!.children.flatMap(({ text = '', marks }) =>
      [...text.replaceAll(' ', '')].map((letter) => `${letter} ${marks.map(({ type }) => type.name).join()}`),
    )
  const reader = getMarkdownParser(schema, 'comment')
  for (const three of pieces.flatMap((a) => pieces.flatMap((b) => pieces.map((c) => [a, b, c])))) {
    const doc = schema.node('doc', null, schema.node('paragraph', null, three))
    expect(letters(reader.parse(serialize(doc))), serialize(doc)).toEqual(letters(doc))
  }
})
