import type { Mark, Node } from 'prosemirror-model'
import { codeSpan, destination, escapeText, escapeUnderscores } from './escapes'
import type { PictureAttrs } from './schema'

/** Text that is still to be escaped, finished markup, or one end of an emphasis. */
export type Part = { kind: 'text' | 'markup'; text: string } | { kind: 'open' | 'close'; name: string }

interface Piece {
  kind: 'text' | 'markup'
  text: string
  marks: Mark[]
}

const autolink = /^[a-z][a-z\d+.-]{1,31}:[^\s<>]*$/i

function pieceOf(node: Node): Piece {
  const marks = node.marks.filter(({ type }) => type.name !== 'code')
  if ('src' in node.attrs) {
    const { src, alt, title } = node.attrs as PictureAttrs
    const description = escapeUnderscores(escapeText(alt ?? '')).replace(/\s*\n\s*/g, ' ')
    return { kind: 'markup', text: `![${description}]${destination(src, title)}`, marks }
  }
  const isCode = node.isText && marks.length < node.marks.length
  if (isCode) return { kind: 'markup', text: codeSpan(node.textContent.replaceAll('\n', ' ')), marks }
  return { kind: 'text', text: node.textContent, marks }
}

/** No markup reaches across an empty line, so each stretch between such lines is written by itself. */
function stretchesOf(block: Node): Piece[][] {
  const lines: Piece[][] = [[]]
  for (const piece of block.children.map(pieceOf)) {
    for (const text of piece.text.split(/(\n)/).filter(Boolean)) {
      const isBreak = text === '\n'
      lines.at(-1)!.push({ ...piece, text: isBreak && block.type.name === 'heading' ? ' ' : text })
      if (isBreak && block.type.name !== 'heading') lines.push([])
    }
  }
  const stretches: Piece[][] = [[]]
  for (const line of lines) {
    if (line.some(({ text }) => text.trim())) stretches.at(-1)!.push(...line)
    else stretches.push([])
  }
  return stretches.filter((stretch) => stretch.length)
}

/** Marks overlap freely; in Markdown they lie inside each other. Those that last longest go outside. */
function nest(pieces: Piece[], outer: Mark[] = []): Part[] {
  const parts: Part[] = []
  const linkAt = (index: number) => pieces[index]?.marks.find(({ type }) => type.name === 'link')

  function endOf(mark: Mark, start: number): number {
    let end = start
    while (end < pieces.length && mark.isInSet(pieces[end].marks)) end++
    // A link stays in one piece: an emphasis that would end inside it ends before it.
    const cut = linkAt(end)
    if (cut && !cut.isInSet(outer)) while (end > start && linkAt(end - 1)?.eq(cut)) end--
    return end
  }

  for (let index = 0; index < pieces.length;) {
    const { kind, text, marks } = pieces[index]
    const [next] = marks
      .filter((mark) => !mark.isInSet(outer))
      .map((mark) => ({ mark, end: endOf(mark, index) }))
      .sort((a, b) => b.end - a.end)
    if (next) parts.push(...wrap(next.mark, nest(pieces.slice(index, next.end), [...outer, next.mark])))
    else parts.push({ kind, text })
    index = next?.end ?? index + 1
  }
  return joinTexts(parts)
}

function wrap({ type: { name }, attrs }: Mark, inner: Part[]): Part[] {
  if (name !== 'link') {
    const [before, after] = [takeBlanks(inner, 0), takeBlanks(inner, -1)]
    const emphasised: Part[] = inner.length ? [{ kind: 'open', name }, ...inner, { kind: 'close', name }] : []
    return [before, ...emphasised, after]
  }
  const { href, title } = attrs as { href: string; title: string | null }
  const [first] = inner
  const isAddress = inner.length === 1 && first.kind === 'text' && first.text === href
  if (isAddress && !title && autolink.test(href)) return [{ kind: 'markup', text: `<${href}>` }]
  return [{ kind: 'markup', text: '[' }, ...inner, { kind: 'markup', text: `]${destination(href, title)}` }]
}

/** Takes the blanks off the first or the last of the parts, and answers them. */
function takeBlanks(parts: Part[], side: 0 | -1): Part {
  const part = parts.at(side)
  if (part?.kind !== 'text') return { kind: 'text', text: '' }
  const { text } = part
  part.text = side ? text.trimEnd() : text.trimStart()
  if (!part.text) parts.splice(side, 1)
  return {
    kind: 'text',
    text: side ? text.slice(part.text.length) : text.slice(0, text.length - part.text.length),
  }
}

function joinTexts(parts: Part[]): Part[] {
  const joined: Part[] = []
  for (const part of parts) {
    const last = joined.at(-1)
    if (part.kind !== 'text') joined.push(part)
    else if (last?.kind === 'text') last.text += part.text
    else if (part.text) joined.push(part)
  }
  return joined
}

/** The content of a paragraph or a heading, in the order in which it is written. */
export const inlineParts = (block: Node): Part[][] =>
  stretchesOf(block).map((pieces) => {
    const parts = nest(pieces)
    takeBlanks(parts, 0)
    takeBlanks(parts, -1)
    return parts
  })
