import { readFileSync, writeFileSync } from 'node:fs'

/** @typedef {Record<string, (string | null)[]>} Catalog */
/** @typedef {import('./collect.mjs').Messages} Messages */

/** English has an entry only for what is shown otherwise than it is named. */
export const languages = ['de', 'en', 'es', 'fr']

/** Keys that are settings of a language, not messages. A catalog may lack them. */
const settings = ['MONTH_AND_DAY_DATE_FORMAT', 'WEEK_START_DAY']

const fileOf = (language) => `src/locales/${language}.json`

/** @returns {Catalog} */
export const readCatalog = (language) => JSON.parse(readFileSync(fileOf(language), 'utf8'))

/** Sorted and one entry a line, so that changes merge well. */
export function writeCatalog(language, catalog) {
  const json = (value) => JSON.stringify(value).replaceAll('\u00a0', '\\u00a0')
  const lines = Object.keys(catalog)
    .sort()
    .map((text) => `  ${json(text)}: [${catalog[text].map(json).join(', ')}]`)
  writeFileSync(fileOf(language), `{\n${lines.join(',\n')}\n}\n`)
}

/**
 * The messages that the language's catalog has to hold.
 * @param {Messages} messages
 * @returns {Messages}
 */
export function messagesFor(language, messages) {
  if (language !== 'en') return messages
  const catalog = readCatalog(language)
  return new Map([...messages].filter(([text]) => Object.hasOwn(catalog, text)))
}

/**
 * The catalog with an empty entry for each new message, and without the entries that nothing uses.
 * @param {Catalog} catalog
 * @param {Messages} messages
 * @returns {Catalog}
 */
export function inStep(catalog, messages) {
  const entries = [...messages].map(([text, { plural }]) => {
    const [, one = '', many = ''] = Object.hasOwn(catalog, text) ? catalog[text] : []
    return [text, plural ? [plural, one, many] : [null, one]]
  })
  return Object.fromEntries([
    ...entries,
    ...Object.entries(catalog).filter(([key]) => settings.includes(key)),
  ])
}

/** What a translation has to keep, in any order: placeholders, tags, and blanks that join it to other text. */
function marksOf(text) {
  const marks = text.match(/\{\{[^{}]+\}\}|\{\w+\}|<\/?[a-z][^<>]*>/gi) ?? []
  const plain = marks.map((mark) => (/^\{\w/.test(mark) ? mark.toLowerCase() : mark))
  return JSON.stringify([plain.sort(), /^\s/.test(text), /\s$/.test(text)])
}

/**
 * What is wrong with a catalog, a line for each fault.
 * @param {Catalog} catalog
 * @param {Messages} messages
 */
export function faultsOf(catalog, messages) {
  const wanted = inStep(catalog, messages)
  const stale = Object.keys(catalog).filter((text) => !Object.hasOwn(wanted, text))
  const faults = stale.map((text) => `no longer used: ${text}`)
  for (const [text, { plural }] of messages) {
    const [, ...translations] = wanted[text]
    if (translations.includes('')) faults.push(`untranslated: ${text}`)
    else if (translations.some((translation, at) => marksOf(translation) !== marksOf(at ? plural : text))) {
      faults.push(`placeholders, tags or outer blanks differ: ${text}`)
    }
  }
  return faults
}
