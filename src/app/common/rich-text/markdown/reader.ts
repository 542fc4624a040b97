/*
 * Builds the parsers that turn Markdown into a ProseMirror document. markdown-it makes the tokens,
 * the core rules added by the plugins reshape them, and the tables of specs map what is left to
 * nodes and marks. The two tokenizers are made once and shared by all parsers. The one that finds
 * mentions goes with an extra spec, and its schema must have a mention node.
 */
import MarkdownIt, { type PluginSimple, type Token } from 'markdown-it'
import { MarkdownParser, type ParseSpec } from 'prosemirror-markdown'
import type { Schema } from 'prosemirror-model'
import { hasMentions } from '../hasMentions'
import { unescapedAddresses } from '../../text/markdown'
import type { EditorType } from '../types'
import { findMentions } from './findMentions'

/** All words of a picture's description, without their markup. */
const description = ({ children, content, type }: Token): string =>
  children ? children.map(description).join('') : type === 'hardbreak' ? '\n' : content

const basicMarkdownParserTokens: Record<string, ParseSpec> = {
  paragraph: { block: 'paragraph' },
  blockquote: { block: 'blockquote' },
  bullet_list: { block: 'bullet_list' },
  ordered_list: {
    block: 'ordered_list',
    // markdown-it leaves the start out when a list begins at 1.
    getAttrs: (token) => ({ order: Number(token.attrGet('start') ?? 1) }),
  },
  list_item: { block: 'list_item' },
  heading: { block: 'heading', getAttrs: ({ tag }) => ({ level: Number(tag.slice(1)) }) },
  code_block: { block: 'code_block' },
  fence: { block: 'code_block' },
  hr: { node: 'horizontal_rule' },
  image: {
    node: 'image',
    // An empty description is stored as null, which is also the schema's default.
    getAttrs: (token) => ({
      src: token.attrGet('src'),
      title: token.attrGet('title'),
      alt: description(token) || null,
    }),
  },
  hardbreak: { node: 'hard_break' },
  em: { mark: 'em' },
  strong: { mark: 'strong' },
  code_inline: { mark: 'code' },
  link: {
    mark: 'link',
    getAttrs: (token) => ({ href: token.attrGet('href'), title: token.attrGet('title') }),
  },
}

const mentionMarkdownParserToken: Record<string, ParseSpec> = {
  mention: { node: 'mention', getAttrs: ({ content }) => ({ username: content }) },
}

/** A single newline shows as one in the saved text, so it stays one here. */
const keepNewlines: PluginSimple = (md) => {
  // Goes down into the children of pictures as well. A soft break there has no content, so the
  // words on both sides of it would run together in the description.
  const keep = (token: Token) => {
    if (token.type === 'softbreak') Object.assign(token, { type: 'text', content: '\n' })
    token.children?.forEach(keep)
  }
  md.core.ruler.push('keep_newlines', ({ tokens }) => tokens.forEach(keep))
}

/** An address in running text is text, but no sign in it is markup. */
const plainAddresses: PluginSimple = (md) => {
  // Must run after the mentions rule, which needs the link tokens to leave an at sign inside an
  // address alone.
  md.core.ruler.push('plain_addresses', ({ tokens }) => {
    for (const block of tokens) {
      // Drops only the tokens that open and close such a link; the text between them stays. Links
      // in angle or square brackets have other markup and remain links.
      block.children &&= block.children.filter(({ markup, tag }) => markup !== 'linkify' || tag !== 'a')
    }
  })
}

// What lies deeper than the limit is left out, and the usual one ends after ten levels of a list.
const newTokenizer = () => {
  const tokenizer = new MarkdownIt('commonmark', { html: false, linkify: true, ...{ maxNesting: 100 } })
  // The commonmark preset switches on only its own rules, so the option alone would find no
  // addresses.
  tokenizer.inline.ruler.enable('linkify')
  // By default markdown-it decodes the address it shows, and the text would no longer be what was
  // typed.
  tokenizer.normalizeLinkText = (address) => address
  return tokenizer.use(unescapedAddresses).use(plainAddresses).use(keepNewlines)
}

export const tokenizer = newTokenizer()
const mentionTokenizer = newTokenizer().use(findMentions)

export const getMarkdownParser = (schema: Schema, type?: EditorType): MarkdownParser =>
  hasMentions(type)
    ? new MarkdownParser(schema, mentionTokenizer, {
        ...basicMarkdownParserTokens,
        ...mentionMarkdownParserToken,
      })
    : new MarkdownParser(schema, tokenizer, basicMarkdownParserTokens)
