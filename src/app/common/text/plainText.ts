/*
 * Parses a text with the shared Markdown parser and walks its tokens in order, putting together
 * what each one stands for. Inline tokens hold their own tokens, which the same function writes by
 * calling itself.
 */
import type { Token } from 'markdown-it'
import { _ } from '../translation'
import { markdown } from './markdown'

const placeholder = (name: string) => `--${name}--`

/** What stands for a token; texts stand for themselves. */
const written: Record<string, () => string> = {
  fence: () => placeholder(_('Code')),
  code_block: () => placeholder(_('Code')),
  table_open: () => placeholder(_('Table')),
  image: () => placeholder(_('Image')),
  hr: () => '\r\n',
  paragraph_close: () => '\r\n',
  heading_close: () => '\n',
  list_item_close: () => '\n',
  softbreak: () => '\n',
  hardbreak: () => '\n',
}

/** Their contents are left out. */
const skipped: Record<string, string> = { table_open: 'table_close', s_open: 's_close' }

function write(tokens: Token[]): string {
  let text = ''
  for (let index = 0; index < tokens.length; index++) {
    const { type, hidden, children, content } = tokens[index]
    if (type === 'inline') text += write(children ?? [])
    else if (Object.hasOwn(written, type)) text += hidden ? '' : written[type]()
    else text += content
    const end = skipped[type]
    // Goes on behind the closing token: a table leaves its placeholder and none of its cells.
    if (end) index = tokens.findIndex((token, at) => at > index && token.type === end)
  }
  return text
}

/** A text without its markup, to be shown as text. */
export const plainText = (text: string): string => write(markdown.parse(text, {}))
