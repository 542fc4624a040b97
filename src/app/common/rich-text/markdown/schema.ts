/*
 * Defines the ProseMirror schema of the editor: which nodes and marks exist, what pasted markup
 * becomes them and how they are drawn. Mentions are the part that depends on the editor type.
 * Their node is added only where the type has them, and it looks up its candidates in data kept on
 * the schema itself, so that list can be filled or replaced after the schema is made.
 */
import { Schema, type MarkSpec, type Node, type NodeSpec } from 'prosemirror-model'
import { bulletList, listItem, orderedList } from 'prosemirror-schema-list'
import { pictureUrl } from '../../safe'
import { fullAddress, isAllowedAddress } from '../../text/addresses'
import { hasMentions } from '../hasMentions'
import type { EditorMention, EditorType } from '../types'

interface SchemaData {
  mentions: EditorMention[]
}

/**
 * Created on first use and then the same object for each caller, so a new list set on it counts
 * from the next paste on.
 */
export const schemaData = (schema: Schema): SchemaData =>
  (schema.cached.data ??= { mentions: [] }) as SchemaData

export interface PictureAttrs {
  src: string
  alt?: string | null
  title?: string | null
}

export const shownAddress = (src: string): string | undefined => pictureUrl(fullAddress(src))

function pictureElement(node: Node) {
  // ProseMirror leaves out attributes that are null or undefined, so a picture without a usable
  // address is drawn with no src but keeps its description.
  const { src, alt, title } = node.attrs as PictureAttrs
  return ['img', { src: shownAddress(src), alt, title }] as const
}

/** Pasted links and pictures are taken only when the saved text would show them. */
const withAddress =
  (name: string, ...others: string[]) =>
  (element: HTMLElement) => {
    // Answering false means that the rule doesn't match: of a refused link only its text is kept,
    // and of a refused picture nothing.
    const address = element.getAttribute(name)?.trim()
    if (!address || !isAllowedAddress(address)) return false
    return {
      [name]: address,
      ...Object.fromEntries(others.map((other) => [other, element.getAttribute(other)])),
    }
  }

/**
 * getAttribute answers null for a missing attribute, so null must pass as well.
 */
const optionalText = { default: null, validate: 'string|null' }

/** Pasted markup may name attributes of its own. */
const wholeNumber = (least: number, most: number) => ({
  default: 1,
  // Both limits are included: for 1 to 6, the value 6 passes, while 7, 2.5 and the string '2'
  // throw.
  validate(value: number) {
    if (!Number.isInteger(value) || value < least || value > most)
      throw new RangeError(`Out of range: ${value}`)
  },
})

/**
 * Shared by image and uploading_image. It has no parse rule; only image adds one, so a pasted
 * picture never becomes an uploading one. The src has no default, so neither can be created
 * without it.
 */
const picture: NodeSpec = {
  inline: true,
  group: 'inline',
  draggable: true,
  attrs: { src: { validate: 'string' }, alt: optionalText, title: optionalText },
  toDOM: pictureElement,
}

/**
 * The order counts: paragraph is the first node of the group 'block', so ProseMirror picks it when
 * it has to fill an empty document or quote.
 */
const blocks: Record<string, NodeSpec> = {
  doc: { content: 'block+' },
  paragraph: {
    content: 'inline*',
    group: 'block',
    // The cells of a pasted table would else run into one word.
    parseDOM: [{ tag: 'p' }, { tag: 'td' }, { tag: 'th' }],
    // The 0 marks the place of the content.
    toDOM: () => ['p', 0],
  },
  blockquote: {
    content: 'block+',
    group: 'block',
    defining: true,
    parseDOM: [{ tag: 'blockquote' }],
    toDOM: () => ['blockquote', 0],
  },
  horizontal_rule: { group: 'block', parseDOM: [{ tag: 'hr' }], toDOM: () => ['hr'] },
  heading: {
    attrs: { level: wholeNumber(1, 6) },
    content: 'inline*',
    group: 'block',
    defining: true,
    parseDOM: [1, 2, 3, 4, 5, 6].map((level) => ({ tag: `h${level}`, attrs: { level } })),
    toDOM: (node) => [`h${node.attrs.level}`, 0],
  },
  code_block: {
    content: 'text*',
    marks: '',
    group: 'block',
    code: true,
    defining: true,
    parseDOM: [{ tag: 'pre', preserveWhitespace: 'full' }],
    // Read back, the inner element would match the code mark, but the block allows no marks, so
    // its content stays plain text.
    toDOM: () => ['pre', ['code', 0]],
  },
}

const mention = (candidates: () => EditorMention[]): NodeSpec => ({
  inline: true,
  group: 'inline',
  attrs: { username: { validate: 'string' } },
  leafText: (node) => `@${node.attrs.username}`,
  parseDOM: [
    {
      tag: '[mention-username]',
      getAttrs(element) {
        const username = element.getAttribute('mention-username')
        // A name that isn't among the candidates stays plain text, and so does each pasted mention
        // while the list is empty. Mentions read from Markdown don't pass through here.
        return candidates().some((candidate) => candidate.username === username) && { username }
      },
    },
  ],
  // Writes the attribute that the parse rule looks for, so a mention copied within the editor
  // comes back as one.
  toDOM: (node) => [
    'span',
    { 'mention-username': node.attrs.username as string, class: 'mention-node' },
    node.textContent,
  ],
})

const inlines: Record<string, NodeSpec> = {
  text: { group: 'inline' },
  image: { ...picture, parseDOM: [{ tag: 'img[src]', getAttrs: withAddress('src', 'alt', 'title') }] },
  hard_break: {
    inline: true,
    group: 'inline',
    selectable: false,
    // Else the newlines of a text would turn into blanks when it is typed in.
    linebreakReplacement: true,
    // The writer relies on this: it takes the text of each node and splits it into lines at the
    // newlines.
    leafText: () => '\n',
    parseDOM: [{ tag: 'br' }],
    toDOM: () => ['br'],
  },
  uploading_image: picture,
}

const lists: Record<string, NodeSpec> = {
  ordered_list: {
    ...orderedList,
    attrs: { order: wholeNumber(0, 999_999_999) },
    content: 'list_item+',
    group: 'block',
    parseDOM: [
      {
        tag: 'ol',
        // The match is an array of one string, which Number reads as its value: '12' gives 12. A
        // missing or negative start, or one of nine digits or more, gives 1, and eight digits
        // always stay within the limit above.
        getAttrs: (list) => ({ order: Number(/^\d{1,8}$/.exec(list.getAttribute('start') ?? '') ?? 1) }),
      },
    ],
  },
  bullet_list: { ...bulletList, content: 'list_item+', group: 'block' },
  list_item: { ...listItem, content: 'paragraph block*' },
}

const marks: Record<string, MarkSpec> = {
  link: {
    attrs: { href: { validate: 'string' }, title: optionalText },
    inclusive: false,
    parseDOM: [{ tag: 'a[href]', getAttrs: withAddress('href', 'title') }],
    // Links read from Markdown haven't passed the check for pasted ones, so the address is checked
    // again here. With null the href is left out: the text still stands in an `a`, but it leads
    // nowhere.
    toDOM: ({ attrs }) => [
      'a',
      { ...attrs, href: isAllowedAddress(attrs.href as string) ? (attrs.href as string) : null },
      0,
    ],
  },
  em: {
    parseDOM: [{ tag: 'i' }, { tag: 'em' }, { style: 'font-style=italic' }],
    toDOM: () => ['em', 0],
  },
  strong: {
    parseDOM: [
      { tag: 'strong' },
      // Some word processors wrap all that is copied in a `b` that isn't bold.
      { tag: 'b', getAttrs: (element) => element.style.fontWeight !== 'normal' && null },
      { style: 'font-weight', getAttrs: (weight) => /^(bold(er)?|[6-9]\d\d)$/.test(weight) && null },
    ],
    toDOM: () => ['strong', 0],
  },
  code: { code: true, parseDOM: [{ tag: 'code' }], toDOM: () => ['code', 0] },
}

/** A new one each time: it holds who can be mentioned in its editor. */
export function getSchema(type?: EditorType): Schema {
  // The function refers to the schema declared below. That works because it is only called when
  // markup is parsed, after the constructor has finished.
  const mentions: Record<string, NodeSpec> = hasMentions(type)
    ? { mention: mention(() => schemaData(schema).mentions) }
    : {}
  const schema: Schema = new Schema({ nodes: { ...blocks, ...mentions, ...inlines, ...lists }, marks })
  return schema
}
