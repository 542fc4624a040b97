import { alerted } from '../records/write'
import { askWhoseText } from '../text/composing/whoseText'
import { changesOver, type Edits, type Versions } from './mergeEdits'

type Name<Values> = keyof Values & string

interface Form<Values> extends Edits<Values> {
  /** Asks the server: what this device holds may be old. The user hears of a failure, and then nothing is to be sent. */
  read: () => Promise<Values>
}

/**
 * Where both the user and somebody else have changed one of the `texts`, the user is asked whose stays. The other text
 * then takes its place in the form; or the user goes on editing, and this is rejected.
 */
export async function reconcileTexts<Values extends object>(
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

async function reconciled<Values extends object>(
  { original, edited, read }: Form<Values>,
  texts: readonly Name<Values>[],
) {
  const stored = await alerted(read())
  await reconcileTexts({ original, edited, stored }, texts)
  return { stored, changes: changesOver({ original, edited, stored }) }
}

/**
 * What a form sends: only what the user has changed in it, so that it undoes nothing that somebody else has saved
 * meanwhile. About `texts` that both have changed it asks first.
 */
export const changesToSave = async <Values extends object>(
  form: Form<Values>,
  texts: readonly Name<Values>[],
): Promise<Partial<Values>> => (await reconciled(form, texts)).changes

/** The same for a request that carries all settings: those that the user left alone go out as they are stored now. */
export async function settingsToSave<Values extends object>(
  form: Form<Values>,
  texts: readonly Name<Values>[] = [],
): Promise<Values> {
  const { stored, changes } = await reconciled(form, texts)
  return { ...stored, ...changes }
}
