/*
 * Compares the texts that the server sends with the client's list in serverMessages.json, kind by
 * kind, and fails with those that the list lacks. Activity sentences are found by searching the
 * server's source; the other texts come from the imported tables.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import known from '../src/locales/serverMessages.json'
import { actionTypes } from './cards/rules/automations.ts'
import { fieldTypes } from './cards/rules/fieldTypes/table.ts'
import { importers } from './importers/sources.ts'
import { catalogue } from './reports/catalogue.ts'

function activitySentences(): string[] {
  // The path is relative, so the tests must run from the folder that holds "server".
  const files = readdirSync('server', { recursive: true, encoding: 'utf8' })
  // A sentence starts with {actor} right after a quote and runs to the next quote of any kind.
  // Test files are passed over.
  return files
    .filter((file) => /(?<!\.test)\.ts$/.test(file))
    .flatMap((file) => readFileSync(`server/${file}`, 'utf8').match(/(?<=['"`])\{actor\}[^'"`]*/g) ?? [])
}

test.each([
  ['activities', activitySentences()],
  ['automations', actionTypes.flatMap(({ title, formatted_title }) => [title, formatted_title])],
  [
    'charts',
    catalogue.flatMap(({ title, description = '', category = title }) => [title, description, category]),
  ],
  [
    'options',
    [...catalogue, ...actionTypes, ...Object.values(fieldTypes)]
      .flatMap(({ options = [] }) => options)
      .flatMap(({ title = '', description = title }) => [title, description]),
  ],
  ['mappingWords', importers.map(({ mapping_word }) => mapping_word)],
] as const)('the client can translate all %s that the server sends', (kind, sent) => {
  // Without this, a search that finds nothing would pass.
  expect(sent).not.toEqual([])
  expect(sent.filter((text) => !known[kind].includes(text))).toEqual([])
})
