import { _ } from '../translation'

/** "a, b and c" */
export const enumerate = (texts: readonly string[]): string =>
  texts.length > 1 ? `${texts.slice(0, -1).join(', ')} ${_('and')} ${texts.at(-1)}` : (texts[0] ?? '')
