import { lazy } from '../../lazy'
import { openModal } from '../../modal'

const WhoseText = lazy(() => import('./WhoseText.vue'))

/** "edit" goes on writing, with the other text in mind. */
export type TextChoice = 'mine' | 'theirs' | 'edit'

/**
 * Somebody else has saved the text that the user has been changing: shows both, and asks which one stays. Answers
 * nothing when the question was closed.
 */
export const askWhoseText = (
  mine: string,
  theirs: string,
  { canEdit = true } = {},
): Promise<TextChoice | undefined> => openModal(WhoseText, { mine, theirs, canEdit }).catch(() => undefined)

/** Both texts without the paragraphs that they begin and end with alike. */
export function withoutCommonEnds(...texts: [string, string]): string[] {
  const [mine, theirs] = texts.map((text) => text.split(/\n{2,}/))
  const most = Math.min(mine.length, theirs.length)
  let start = 0
  while (start < most && mine[start] === theirs[start]) start++
  let end = 0
  while (end < most - start && mine.at(-1 - end) === theirs.at(-1 - end)) end++
  return [mine, theirs].map((all) =>
    [...(start ? ['…'] : []), ...all.slice(start, all.length - end), ...(end ? ['…'] : [])].join('\n\n'),
  )
}
