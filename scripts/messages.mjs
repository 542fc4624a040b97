/*
 * Brings each language's catalog in step with the messages found in the source, writes it back,
 * and lists what is left to translate or correct.
 */
import { faultsOf, inStep, languages, messagesFor, readCatalog, writeCatalog } from './messages/catalogs.mjs'
import { collectMessages } from './messages/collect.mjs'

const all = collectMessages()

for (const language of languages) {
  const messages = messagesFor(language, all)
  const catalog = inStep(readCatalog(language), messages)
  writeCatalog(language, catalog)
  const faults = faultsOf(catalog, messages)
  console.log([`${language}: ${messages.size} messages, ${faults.length} to do`, ...faults].join('\n  '))
}
