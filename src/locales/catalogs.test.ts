/*
 * Checks the translation catalogs against the messages collected from the sources, then tries the
 * functions behind that check, `messagesIn` and `faultsOf`, on small samples. The messages are
 * collected once and shared by all languages.
 */
import { expect, test } from 'vitest'
import { faultsOf, languages, messagesFor, readCatalog } from '../../scripts/messages/catalogs.mjs'
import { collectMessages, messagesIn } from '../../scripts/messages/collect.mjs'

const messages = collectMessages()

test.each(languages)('the catalog "%s" has what it has to translate, and nothing else', (language) => {
  expect(
    faultsOf(readCatalog(language), messagesFor(language, messages)),
    'see src/locales/README.md',
  ).toEqual([])
})

test.each(['de', 'es', 'fr'])('"%s" writes the day before the month', (language) => {
  expect(readCatalog(language).MONTH_AND_DAY_DATE_FORMAT?.[1]).toMatch(/^d.*MMM$/)
})

test('messages are found in scripts, attributes and text', () => {
  const component = `
    <script setup lang="ts">const title = () => translation._(isNew ? 'New' : 'A long ' + 'one')</script>
    <template><p v-if="shown" :title="_trust('<b>Tip</b>')">{{ _n('{count} cat', '{count} cats', 2) }} _('Text')</p></template>`
  // Joined literals count as one message and the two branches of a condition as two; `_('Text')`
  // outside the braces is plain text and is left out.
  expect(messagesIn('Cats.vue', component)).toEqual([
    ['New', null],
    ['A long one', null],
    ['<b>Tip</b>', null],
    ['{count} cat', '{count} cats'],
  ])
})

const cats = '<b>{count}</b> cat'

// The first row has no fault: a placeholder may differ in case, and words may move around the
// tags.
test.each([
  ['nothing', { [cats]: ['', '<b>{Count}</b> Katze', 'Katzen: <b>{count}</b>'] }, undefined],
  ['a missing entry', {}, 'untranslated'],
  ['an empty plural', { [cats]: ['', '<b>{count}</b> Katze', ''] }, 'untranslated'],
  ['an entry without a message', { Dog: [null, 'Hund'] }, 'no longer used'],
  ['another placeholder', { [cats]: ['', '<b>{count}</b> Katze', '<b>{zahl}</b> Katzen'] }, 'differ'],
  ['an open tag', { [cats]: ['', '<b>{count} Katze', '<b>{count}</b> Katzen'] }, 'differ'],
])('the check finds %s', (_, catalog, fault) => {
  // The Dog row lacks the cats entry as well, but the unused one has to be told first.
  const [first] = faultsOf(catalog, new Map([[cats, { plural: `${cats}s`, file: '' }]]))
  expect(first).toEqual(fault && expect.stringContaining(fault))
})
