import { isEqual } from '@/store/isEqual'
import { askWhoseText } from '../text/composing/whoseText'
import type { Versions } from './mergeEdits'

type Name<Values> = keyof Values & string

/**
 * Where both the user and somebody else have changed one of the `texts`, the user is asked whose stays. The other text
 * then takes its place in the form; or the user goes on editing, and this is rejected.
 */
export async function settleTexts<Values extends object>(
  { original, edited, stored }: Versions<Values>,
  texts: readonly Name<Values>[],
): Promise<void> {
  for (const name of texts) {
    // A text that was emptied may be stored as none.
    const [before, mine, theirs] = [original, edited, stored].map((values) => String(values[name] ?? ''))
    if ([before, mine].includes(theirs) || mine === before) continue
    const choice = await askWhoseText(mine, theirs)
    if (choice === 'edit' || choice === 'theirs') original[name] = stored[name]
    if (choice === 'theirs') edited[name] = stored[name]
    else if (choice !== 'mine') throw new Error('The form is not to be saved now')
  }
}

/**
 * What a form sends: only what the user has changed in it, so that it undoes nothing that somebody else has saved
 * meanwhile. About `texts` that both have changed it asks first.
 */
export async function changesToSave<Values extends object>(
  versions: Versions<Values>,
  texts: readonly Name<Values>[] = [],
): Promise<Partial<Values>> {
  await settleTexts(versions, texts)
  const { original, edited } = versions
  const names = (Object.keys({ ...original, ...edited }) as Name<Values>[]).filter(
    (name) => !isEqual(edited[name], original[name]),
  )
  return Object.fromEntries(names.map((name) => [name, edited[name]])) as Partial<Values>
}

/** The same for a request that carries all settings: those that the user left alone go out as they are stored now. */
export const settingsToSave = async <Values extends object>(
  versions: Versions<Values>,
  texts?: readonly Name<Values>[],
): Promise<Values> => ({ ...versions.stored, ...(await changesToSave(versions, texts)) })
