import { isEqual } from '@/store/isEqual'
import { askWhoseText } from '../text/composing/whoseText'
import type { Versions } from './mergeEdits'

type Name<Values> = keyof Values & string

/**
 * What a form sends: only what the user has changed in it, so that it undoes nothing that somebody else has saved
 * meanwhile. Where both have changed one of the `texts`, the user is asked whose stays. The other text then takes its
 * place in the form; or the user goes on editing, and this is rejected.
 */
export async function changesToSave<Values extends object>(
  { original, edited, stored }: Versions<Values>,
  texts: Name<Values>[] = [],
): Promise<Partial<Values>> {
  for (const name of texts) {
    const [mine, theirs] = [edited[name], stored[name]]
    if ([original[name], mine].includes(theirs) || mine === original[name]) continue
    const choice = await askWhoseText(String(mine ?? ''), String(theirs ?? ''))
    if (choice === 'edit' || choice === 'theirs') original[name] = theirs
    if (choice === 'theirs') edited[name] = theirs
    else if (choice !== 'mine') throw new Error('The form is not to be saved now')
  }
  const names = (Object.keys(edited) as Name<Values>[]).filter(
    (name) => !isEqual(edited[name], original[name]),
  )
  return Object.fromEntries(names.map((name) => [name, edited[name]])) as Partial<Values>
}
