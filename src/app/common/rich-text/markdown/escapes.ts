const entities = /&(?=#?\w+;)/g

/** Characters that would be read as markup wherever they stand. Two tildes strike text out, here as in the saved text. */
export const escapeText = (text: string): string =>
  text
    .replace(/(?<!~)~~(?!~)|[`*\\~[\]]/g, (sign) => (sign === '~~' ? sign : `\\${sign}`))
    .replace(entities, '\\&')
    .replace(/<(?=[^\s<>]+[:@][^\s<>]*>)/g, '\\<')
    // An address in running text becomes a link as it is written, backslashes included.
    .replace(/https?:\/\/\S+/g, (address) => address.replaceAll('\\~', '~'))

/** Only those that could begin an emphasis: names such as `due_date` stay as they are. */
export const escapeUnderscores = (text: string): string =>
  text.replace(/(?<![\p{L}\p{N}_])_+(?![\s_])/gu, (run) => '\\_'.repeat(run.length))

export const escapeLineStart = (line: string): string =>
  line.replace(/^(?:[:#+>-]|=(?==*$)|_(?=[_\s]+$))/, '\\$&').replace(/^(\d+)(\.|\)(?=\s|$))/, '$1\\$2')

function quote(title: string): string {
  const [open, close] = !title.includes('"') ? '""' : !title.includes("'") ? "''" : '()'
  const text = title.replace(open === '(' ? /[\\()]/g : /\\/g, '\\$&').replace(entities, '\\&')
  return open + text.replaceAll('\n', '&#10;') + close
}

/** Where a link or a picture points, with its parentheses. */
export function destination(address: string, title?: string | null): string {
  const escaped = address
    .replace(/[\s<>]/g, encodeURIComponent)
    .replace(/[`*\\~[\]()]/g, '\\$&')
    .replace(entities, '\\&')
  return title ? `(${escaped || '<>'} ${quote(title)})` : `(${escaped})`
}

/** One backtick more than the longest run in the code. */
export function backticksAround(code: string, least = 1): string {
  const longest = (code.match(/`+/g) ?? []).reduce((most, run) => Math.max(most, run.length), 0)
  return '`'.repeat(Math.max(least, longest + 1))
}

export function codeSpan(code: string): string {
  const ticks = backticksAround(code)
  // A reader takes one blank off both ends.
  const blank = code.includes('`') || /^ .*\S.* $/.test(code) ? ' ' : ''
  return ticks + blank + code + blank + ticks
}
