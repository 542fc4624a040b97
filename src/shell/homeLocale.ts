import { translation } from '@/app/common/translation'
import { bridge } from './bridge'

/** Shows the home screen in the language of the device. */
export async function homeLocale(): Promise<void> {
  try {
    const language = await bridge.preferredLanguage?.()
    if (language) await translation.loadAndSet(language.split('-')[0].toLowerCase())
  } catch {
    // Without an answer the language stays as it is.
  }
}
