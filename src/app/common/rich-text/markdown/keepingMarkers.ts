import type { Attrs, Node } from 'prosemirror-model'
import type { RichTextView } from '../types'

type Converters = Pick<RichTextView, 'reader' | 'writer'>
type Change = (text: string) => string

/** Puts numbers in the place of the markers' names, and the names back. */
function numbering(): { hide: Change; show: Change } {
  const markers: string[] = []
  return {
    hide: (text) =>
      text.replace(/\{\{[^{}\n]+\}\}/g, (marker) => {
        if (!markers.includes(marker)) markers.push(marker)
        return `{{${markers.indexOf(marker)}}}`
      }),
    // The reader encodes the braces in an address.
    show: (text) =>
      text.replace(
        /(?:\{\{|%7B%7B)(\d+)(?:\}\}|%7D%7D)/g,
        (whole, index: string) => markers.at(Number(index)) ?? whole,
      ),
  }
}

const changeAttrs = (attrs: Attrs, change: Change): Attrs =>
  Object.fromEntries(
    Object.entries<unknown>(attrs).map(([name, value]) => [
      name,
      typeof value === 'string' ? change(value) : value,
    ]),
  )

function changeTexts(node: Node, change: Change): Node {
  const marks = node.marks.map(({ type, attrs }) => type.create(changeAttrs(attrs, change)))
  if (node.text) return node.type.schema.text(change(node.text), marks)
  const children = node.children.map((child) => changeTexts(child, change))
  return node.type.create(changeAttrs(node.attrs, change), children, marks)
}

/** The server looks for "{{markers}}" letter for letter: nothing in them is read as markup, or written with escapes. */
export const keepingMarkers = ({ reader, writer }: Converters): Converters => ({
  reader: {
    parse(text) {
      const { hide, show } = numbering()
      return changeTexts(reader.parse(hide(text)), show)
    },
  },
  writer: {
    serialize(doc) {
      const { hide, show } = numbering()
      return show(writer.serialize(changeTexts(doc, hide)))
    },
  },
})
