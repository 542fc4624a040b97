/*
 * Turns Markdown into markup or plain text, with an empty result for a missing text. References
 * are sought in the finished markup, not in the Markdown, so that tags and links can be told from
 * running text.
 */
import { markdown } from './markdown'
import { plainText } from './plainText'

declare module '@/app/registry' {
  interface Services {
    textFormatter: typeof textFormatter
  }
}

type Text = string | null | undefined

/**
 * Whole links come first, then single tags, whose quoted values may hold a ">". Only text between
 * them is captured; a match without a capture goes back unchanged.
 */
const linksTagsAndTexts = /<a\b.*?<\/a>|<(?:"[^"]*"|'[^']*'|[^>"'])*>|([^<]+)/gs
/**
 * The lookbehind keeps "a#12" and "me@home" as they are.
 */
const references = /(?<![\p{L}\p{N}_])(?:#(\d+)(?=\s|$)|@[a-z\d._-]+[a-z\d_-])/gu

export const textFormatter = {
  /** Safe to be shown as markup, which `MarkdownText` does. */
  convertMarkdownToHTML(text: Text, convertReferences = false): string {
    const html = text ? markdown.render(text) : ''
    return convertReferences ? textFormatter.convertReferencesToLinks(html) : html
  },

  /** "#12" becomes a link to that card, and "@ada" stands out; both only outside links. */
  convertReferencesToLinks: (html: string): string =>
    html.replace(linksTagsAndTexts, (whole, text?: string) =>
      text
        ? text.replace(references, (found, ref?: string) =>
            ref ? `<a href="" class="card-ref" rel="${ref}">${found}</a>` : `<em>${found}</em>`,
          )
        : whole,
    ),

  convertMarkdownToPlainText: (text: Text): string => (text ? plainText(text) : ''),

  capitalize: (text: Text): string => (text ? text[0].toUpperCase() + text.slice(1) : ''),
}
