/** Query text that cannot be read. The message is shown to the person who typed it. */
export class QueryError extends Error {}

/** A place in a query text, which moves on by what is taken from it. Patterns are sticky. */
export class Reader {
  /** Among the arguments of a function, where a comma ends a word. */
  commas = false
  private at = 0

  constructor(private readonly text: string) {}

  get done() {
    this.skipBlanks()
    return this.at >= this.text.length
  }

  take(pattern: RegExp) {
    this.skipBlanks()
    return this.takeHere(pattern)
  }

  /** As `take`, but no blank may stand before it. */
  takeHere(pattern: RegExp) {
    pattern.lastIndex = this.at
    const match = pattern.exec(this.text)
    if (match) this.at = pattern.lastIndex
    return match
  }

  sees(pattern: RegExp) {
    this.skipBlanks()
    pattern.lastIndex = this.at
    return pattern.test(this.text)
  }

  word() {
    return this.take(this.commas ? /(?:(?![!~]=)[^\s()=<>{},])+/y : /(?:(?![!~]=)[^\s()=<>{}])+/y)?.[0]
  }

  /** A text between double quotes, in which a backslash protects a quote or a backslash. */
  literal() {
    if (!this.sees(/"/y)) return null
    const match = this.take(/"((?:[^"\\]|\\[^])*)"/y)
    if (!match) throw new QueryError('A text begins with " and never ends')
    return match[1].replace(/\\(["\\])/g, '$1')
  }

  /** A name between braces. */
  name() {
    if (!this.sees(/\{/y)) return null
    const match = this.take(/\{([^{}]*)\}/y)
    if (!match) throw new QueryError('A name begins with { and never ends')
    if (!match[1].trim()) throw new QueryError('There is no name between { and }')
    return match[1]
  }

  close() {
    if (!this.take(/\)/y)) throw new QueryError('A closing parenthesis is missing')
  }

  /** What stands here, to quote it in a message. */
  rest() {
    this.skipBlanks()
    const rest = this.text.slice(this.at)
    return rest.length > 20 ? `${rest.slice(0, 20)}…` : rest
  }

  private skipBlanks() {
    while (/\s/.test(this.text.charAt(this.at))) this.at++
  }
}
