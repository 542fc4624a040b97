import MarkdownIt, { type PluginSimple } from 'markdown-it'
import { fullAddress, isAllowedAddress } from './addresses'

/** "[ ] " and "[x] " at the start of a list item. */
const taskBoxes: PluginSimple = (md) => {
  md.core.ruler.after('inline', 'task_boxes', ({ tokens, Token }) => {
    tokens.forEach(({ type }, index) => {
      const parts = tokens[index + 2]?.children ?? []
      const [text] = parts
      const box = text?.type === 'text' && /^\[([ x])\] /i.exec(text.content)
      if (type !== 'list_item_open' || !box) return
      text.content = text.content.slice(box[0].length)
      const input = new Token('task_box', 'input', 0)
      input.attrSet('type', 'checkbox')
      input.attrSet('disabled', '')
      if (box[1] !== ' ') input.attrSet('checked', '')
      parts.unshift(input)
    })
  })
}

/** The editor escapes signs in all running text. An address is meant without the backslashes. */
export const unescapedAddresses: PluginSimple = (md) => {
  md.core.ruler.after('inline', 'unescaped_addresses', ({ tokens }) => {
    for (const { children } of tokens) {
      children?.forEach((link, index) => {
        if (link.type !== 'link_open' || link.markup !== 'linkify') return
        const text = children[index + 1]
        if (!text.content.includes('\\')) return
        text.content = text.content.replace(/\\([!-/:-@[-`{-~]|$)/g, '$1')
        link.attrSet('href', md.normalizeLink(text.content))
      })
    }
  })
}

/** How texts are read everywhere. Markup that stands in a text shows as its characters. */
export const markdown = new MarkdownIt({ html: false, breaks: true, linkify: true })
  .use(taskBoxes)
  .use(unescapedAddresses)

markdown.validateLink = isAllowedAddress

const longestAddress = 2048
let hostAndPath: RegExp | undefined

// Names with a dot, such as "readme.md", are no addresses.
markdown.linkify.set({ fuzzyLink: false }).add('www.', {
  validate(text, position, { re }) {
    // Each "www." of a text is tried. Reading on to its end from all of them would take seconds.
    const isInsideName = /[\w-][./-]$/.test(text.slice(Math.max(0, position - 6), position - 4))
    if (isInsideName) return 0
    hostAndPath ??= new RegExp(`^${re.src_host_port_strict}${re.src_path}`, 'i')
    const length = hostAndPath.exec(text.slice(position, position + longestAddress))?.[0].length ?? 0
    return length < longestAddress ? length : 0
  },
  normalize: (match) => (match.url = `http://${match.url}`),
})

const { rules } = markdown.renderer
rules.link_open = (tokens, index, options, _env, renderer) => {
  const token = tokens[index]
  token.attrSet('href', fullAddress(token.attrGet('href') ?? ''))
  token.attrs!.unshift(['target', '_blank'])
  token.attrPush(['rel', 'noopener'])
  return renderer.renderToken(tokens, index, options)
}
const image = rules.image!
rules.image = (tokens, index, ...rest) => {
  tokens[index].attrSet('src', fullAddress(tokens[index].attrGet('src') ?? ''))
  // Else the escaped characters of a description would be left out.
  for (const part of tokens[index].children ?? []) if (part.type === 'text_special') part.type = 'text'
  return image(tokens, index, ...rest)
}
