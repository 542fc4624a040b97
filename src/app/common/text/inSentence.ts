import { translation } from '../translation'

/** A title as it stands within a sentence: in small letters, but for German nouns. */
export const inSentence = (title: string): string =>
  translation.locale.startsWith('de') ? title : title.toLowerCase()
