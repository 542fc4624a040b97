import type { Node } from 'prosemirror-model'
import { backticksAround } from './escapes'
import { writeInline } from './writeInline'

/** Nodes never change, so a key press has only its own block written anew. */
const written = new WeakMap<Node, string>()

/** Empty lines get no blanks at their end. */
const prefixed = (text: string, first: string, further = first): string =>
  text
    .split('\n')
    .map((line, index) => {
      const prefix = index ? further : first
      return line ? prefix + line : prefix.trimEnd()
    })
    .join('\n')

function writeItem(item: Node, marker: string): string {
  // The box of a check list.
  const text = write(item).replace(/^\\\[([ x])\\\](?= )/i, '[$1]')
  // The markers of two lists on one line would be read as a rule, or shift the items that follow.
  const startsWithList = /^ *(\*|\d+[.)])( |\n|$)/.test(text)
  return prefixed(startsWithList ? `\n${text}` : text, marker, ' '.repeat(marker.length))
}

function writeNumbered(list: Node, sign: string): string {
  const start = list.attrs.order as number
  const width = String(start + list.childCount - 1).length
  return list.children
    .map((item, index) => writeItem(item, `${String(start + index).padStart(width)}${sign} `))
    .join('\n\n')
}

function writeBlocks(parent: Node): string {
  const texts: string[] = []
  let lastSign: string | undefined
  for (const block of parent.children) {
    // Two numbered lists in a row stay two only when their signs differ.
    const sign = block.type.name === 'ordered_list' ? (lastSign === '.' ? ')' : '.') : undefined
    const text = sign ? writeNumbered(block, sign) : write(block)
    if (!text) continue
    texts.push(text)
    lastSign = sign
  }
  return texts.join('\n\n')
}

const writers: Record<string, (node: Node) => string> = {
  doc: writeBlocks,
  list_item: writeBlocks,
  paragraph: writeInline,
  horizontal_rule: () => '---',
  blockquote: (node) => prefixed(writeBlocks(node), '> '),
  bullet_list: (node) => node.children.map((item) => writeItem(item, '* ')).join('\n\n'),
  heading: (node) =>
    prefixed(writeInline(node).replace(/(?<=^|\s)#+$/, '\\$&'), `${'#'.repeat(node.attrs.level as number)} `),
  code_block({ textContent: code }) {
    const fence = backticksAround(code, 3)
    return `${fence}\n${code && `${code}\n`}${fence}`
  },
}

function write(node: Node): string {
  let text = written.get(node)
  if (text === undefined) written.set(node, (text = writers[node.type.name](node)))
  return text
}

/** Writes the documents of every type of editor. */
export const markdownSerializer = { serialize: write }
