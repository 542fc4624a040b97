import { faultsOf, inStep, languages, readCatalog, writeCatalog } from './messages/catalogs.mjs'
import { collectMessages } from './messages/collect.mjs'

const messages = collectMessages()

for (const language of languages) {
  const catalog = inStep(readCatalog(language), messages)
  writeCatalog(language, catalog)
  const faults = faultsOf(catalog, messages)
  console.log([`${language}: ${messages.size} messages, ${faults.length} to do`, ...faults].join('\n  '))
}
