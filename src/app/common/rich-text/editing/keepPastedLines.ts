import { Fragment, Slice, type Node } from 'prosemirror-model'
import { Plugin } from 'prosemirror-state'
import { readablePaste } from './pastedMarkup'

/** These would lose their lines, or their meaning, in the middle of another text. */
const standsAlone = (block: Node | null): boolean =>
  !!block && (block.type.spec.code ? /\n/ : /^\| .*\n\| -/).test(block.textContent)

/** Letters and notes have indented lines, too, but hardly ever these signs. */
const isCode = (text: string): boolean =>
  /\n(?: {2}|\t)\s*(?![-*•–] |\d+[.)] )\S/.test(text) &&
  /[;{}[(>]$|\w\(.*\):?$| \S?=+ |^\s+[a-z][\w-]*: /m.test(text)

/** Code keeps its indentation, a table its rows, and a text its paragraphs. */
export const keepPastedLines = new Plugin({
  props: {
    transformPastedHTML: (html) => (html.includes('data-pm-slice') ? html : readablePaste(html)),

    clipboardTextParser(pasted, $context, _isPlain, { state: { schema } }) {
      const text = pasted.replace(/\r\n?/g, '\n')
      const blocks = isCode(text)
        ? schema.nodes.code_block.create(null, schema.text(text.replace(/\n+$/, '')))
        : text
            .split(/\n(?:[^\S\n]*\n)+/)
            .map((lines) =>
              schema.nodes.paragraph.create(null, lines ? schema.text(lines, $context.marks()) : null),
            )
      return new Slice(Fragment.from(blocks), 0, 0)
    },

    transformPasted({ content, openStart, openEnd }, { state: { schema } }) {
      const start = standsAlone(content.firstChild) ? 0 : openStart
      if (!standsAlone(content.lastChild)) return new Slice(content, start, openEnd)
      // What is typed next is not part of it.
      return new Slice(content.addToEnd(schema.nodes.paragraph.create()), start, 1)
    },
  },
})
