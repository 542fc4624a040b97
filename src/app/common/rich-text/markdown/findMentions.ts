/*
 * Cuts names after an at sign out of finished text tokens and makes mention tokens of them,
 * leaving links alone.
 */
import type { PluginSimple } from 'markdown-it'

const nameEnd = String.raw`\p{L}\p{M}\p{N}_\-`
const mention = new RegExp(`(?<![${nameEnd}])[@＠]([@＠]?[${nameEnd}.]*[${nameEnd}])`, 'u')

/** Splits finished texts: the tokenizer's inline rules never stop at a full-width at sign. */
export const findMentions: PluginSimple = (md) => {
  md.core.ruler.after('text_join', 'mentions', ({ tokens, Token }) => {
    const part = (content: string, index: number) =>
      index % 2
        ? Object.assign(new Token('mention', '', 0), { content: content.replace('＠', '@') })
        : Object.assign(new Token('text', '', 0), { content })
    for (const block of tokens) {
      let isInLink = false
      block.children &&= block.children.flatMap((token) => {
        if (token.tag === 'a') isInLink = token.nesting > 0
        return token.type === 'text' && !isInLink ? token.content.split(mention).map(part) : token
      })
    }
  })
}
