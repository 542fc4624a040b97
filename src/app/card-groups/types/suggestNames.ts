import { inSentence } from '@/app/common/text/inSentence'
import type { CardGroupType } from '@/services/records'

type Names = Partial<Pick<CardGroupType, 'singular_name' | 'plural_name'>>

const singularOf = (word: string) =>
  word.length > 3 && word.endsWith('ies') ? `${word.slice(0, -3)}y` : word.replace(/s$/, '')

const pluralOf = (word: string) => (word.endsWith('y') ? `${word.slice(0, -1)}ies` : word && `${word}s`)

/** A first guess, by the rules of English, at those of the two names that the user has left to us. */
export function suggestNames(name: string, wanted: Record<keyof Names, boolean>): Names {
  const word = wanted.singular_name ? singularOf(inSentence(name)) : inSentence(name)
  return {
    ...(wanted.singular_name && { singular_name: word }),
    ...(wanted.plural_name && { plural_name: pluralOf(word) }),
  }
}
