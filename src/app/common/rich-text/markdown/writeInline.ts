import type { Node } from 'prosemirror-model'
import { escapeLineStart, escapeText, escapeUnderscores } from './escapes'
import { inlineParts, type Part } from './inlineParts'
import { tokenizer } from './reader'

type Emphasis = '*' | '_'

const isMarker = (part?: Part) => part?.kind === 'open' || part?.kind === 'close'
const asEntity = (character: string) => `&#${character.codePointAt(0)};`
const firstLetter = /^[^\s\p{P}\p{S}]/u
const lastLetter = /[^\s\p{P}\p{S}]$/u

/** The parts with their texts escaped. */
function escaped(parts: Part[], startsLine: boolean, emphasis: Emphasis): Part[] {
  const hasUnderscores = /_[^_]+_/.test(parts.map((part) => ('text' in part ? part.text : '*')).join(''))
  return parts.map((part, index) => {
    if (part.kind !== 'text') return part
    const [next, further] = parts.slice(index + 1)
    let text = escapeText(part.text)
    if (emphasis === '_') text = text.replaceAll('_', '\\_')
    else if (hasUnderscores) text = escapeUnderscores(text)
    // The address would go on behind the marker.
    if (next?.kind === 'close' && further?.kind === 'text' && /^\S/.test(further.text))
      text = text.replace(/https?:\/\/[^\s<>]+$/, () => `<${/https?:\/\/\S+$/.exec(part.text)![0]}>`)
    if (next?.kind === 'markup' && next.text === '[') text = text.replace(/!$/, '\\!')
    const lines = text.split('\n').map((line, number, { length }) => {
      const kept = number < length - 1 ? line.trimEnd() : line
      return number || (startsLine && !index) ? escapeLineStart(kept.trimStart()) : kept
    })
    return { ...part, text: lines.join('\n') }
  })
}

/**
 * A marker between a letter and a sign counts as text, as in `**Note:**read`; so does an underscore between two
 * letters. With the letter outside written as an entity, the marker holds.
 */
function join(parts: Part[], emphasis: Emphasis): string {
  const texts = parts.map((part) => ('text' in part ? part.text : part.name === 'em' ? emphasis : '**'))
  function besideMarkers(index: number, step: 1 | -1): number {
    while (isMarker(parts[index])) index += step
    return index
  }
  for (let isSettled = false; !isSettled;) {
    isSettled = true
    for (const [index, { kind }] of parts.entries()) {
      if (kind !== 'open' && kind !== 'close') continue
      const [step, outward, inward] =
        kind === 'open' ? ([1, lastLetter, firstLetter] as const) : ([-1, firstLetter, lastLetter] as const)
      // Stars in a row are one marker for the reader.
      const [outside, inside] =
        emphasis === '*'
          ? [besideMarkers(index, step > 0 ? -1 : 1), besideMarkers(index, step)]
          : [index - step, index + step]
      const holds = texts[index] !== '_' && inward.test(texts[inside] ?? '')
      if (holds || !outward.test(texts[outside] ?? '')) continue
      texts[outside] = texts[outside].replace(outward, asEntity)
      isSettled = false
    }
  }
  return texts.join('')
}

function readsBack(markdown: string, parts: Part[]): boolean {
  const meant = parts.flatMap((part) => ('name' in part ? `${part.name}_${part.kind}` : []))
  if (!meant.length) return true
  const tokens = tokenizer.parseInline(markdown, {})[0].children ?? []
  return String(meant) === String(tokens.map(({ type }) => type).filter((type) => /^(em|strong)_/.test(type)))
}

/** The content of a paragraph or a heading. */
export const writeInline = (block: Node): string =>
  inlineParts(block)
    .map((stretch) => {
      const write = (emphasis: Emphasis) =>
        join(escaped(stretch, block.type.name === 'paragraph', emphasis), emphasis)
      const withStars = write('*')
      // Where bold and italics cross, a row of stars can be read in two ways.
      return readsBack(withStars, stretch) ? withStars : write('_')
    })
    .join('\n\n')
