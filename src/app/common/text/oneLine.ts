/** A text for an input. By itself, it would drop line breaks, and join the words around them. */
export const oneLine = (text: string | number | null): string =>
  String(text ?? '').replace(/\s*[\r\n]+\s*/gu, ' ')
