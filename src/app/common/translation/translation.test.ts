/*
 * Runs a `Translation` against a stubbed `fetch` that serves one Italian catalog script and
 * answers 404 for other languages. Each test gets its own instance, since loaded catalogs and the
 * language last asked for are kept there. Languages with a bundled catalog must work without a
 * call to `fetch`, which is why several tests count its calls.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { replaceService } from '@/app/registry'
import { formatTranslationString as fill, Translation } from './translation'

/**
 * The braces of the call before the variable must not be taken for the catalog's start. Bare keys,
 * single quotes and the escaped apostrophe are not JSON, so `readCatalog` has to rewrite them
 * before parsing.
 */
const italian = `dates.define('it', { months: ['gen'] });
var LOCALE_IT_CATALOG = {
  Board: [null, "Bacheca"],
  "Due on {0}": [null, 'Scade l\\'"{0}"'],
  "{count} card": ["{count} cards", "{COUNT} scheda", "{count} schede"],
  Empty: [null, ""],
  MONTH_AND_DAY_DATE_FORMAT: [null, "d MMM"]
};`

let translation: Translation
const fetched = vi.fn()

beforeEach(() => {
  translation = new Translation()
  fetched
    .mockReset()
    .mockImplementation((url: string) =>
      Promise.resolve(url.includes('/it/') ? new Response(italian) : new Response('', { status: 404 })),
    )
  vi.stubGlobal('fetch', fetched)
  // Only the first two letters count, so a user without a language gets "de".
  vi.stubGlobal('navigator', { language: 'de-CH' })
  replaceService('baseUrl', { join: <T>(path: T) => `https://server.test${String(path)}` as T })
})

it('fills placeholders', () => {
  expect(fill('Hello {name}')).toBe('Hello {name}')
  // The value is inserted through a function; as a plain replacement string, `$&` would put the
  // placeholder itself back.
  expect(fill('{NAME} and {name}, {other}', { name: '$& <b>' })).toBe('$& <b> and $& <b>, {other}')
  expect(fill('{0} to {1}', 'a', 2)).toBe('a to 2')
  // An array is no plain record, so it counts as the single value for `{0}` and is joined by
  // `String`.
  expect(fill('On {0}', [1, 2])).toBe('On 1,2')
})

describe('a language of the server', () => {
  beforeEach(() => translation.loadAndSet('it'))

  it('translates, and leaves what it lacks in English', () => {
    expect(fetched).toHaveBeenCalledExactlyOnceWith('https://server.test/static/locales/it/all.js')
    expect(translation._('Due on {0}', 'x')).toBe('Scade l\'"x"')
    expect(translation._('Empty')).toBe('Empty')
    // Every object inherits `constructor`, so a lookup without `Object.hasOwn` would find a
    // function instead of no entry.
    expect(translation._('constructor')).toBe('constructor')
    // Only counts above 1 take the plural, so 0 reads "0 scheda".
    expect([0, 1, 2].map((count) => translation._n('{count} card', '{count} cards', count))).toEqual([
      '0 scheda',
      '1 scheda',
      '2 schede',
    ])
  })

  it('gives way to English when the next one has no catalog', async () => {
    const title = computed(() => translation._('Board'))
    const heard: string[] = []
    translation.on((locale) => heard.push(locale))
    expect([title.value, translation.monthAndDay]).toEqual(['Bacheca', 'd MMM'])
    // Italian is already current, so this emits nothing: the "it" in `heard` comes from `on`,
    // which calls its listener at once.
    translation.set('it')
    await translation.loadAndSet('pt')
    expect([title.value, translation.monthAndDay, translation.locale]).toEqual(['Board', 'MMM d', 'en'])
    expect(heard).toEqual(['it', 'en'])
  })
})

it('mends misspelt English, also where another language lacks the text', async () => {
  await Promise.all([translation.mendEnglish(), translation.loadAndSet('en')])
  const isMended = computed(() => translation._('Mentionned') === 'Mentioned')
  expect(isMended.value).toBe(true)
  // The Italian catalog lacks "Mentionned", so the lookup falls through to the mended English,
  // while "Board" is found in Italian first.
  await translation.loadAndSet('it')
  expect([isMended.value, translation._('Board')]).toEqual([true, 'Bacheca'])
})

describe("the application's own languages", () => {
  it('are available from the start, without the server', async () => {
    expect(['de', 'ES', 'fr', 'it', ''].map((code) => translation.isCatalogAvailable(code))).toEqual([
      true,
      true,
      true,
      false,
      false,
    ])
    translation.set('de')
    // `set` returns before the German catalog is read and gives no promise to await, hence the
    // polling.
    await expect.poll(() => translation._n('{count} day', '{count} days', 3)).toBe('3 Tage')
    expect(fetched).not.toHaveBeenCalled()
  })

  it('do not overtake a later choice', async () => {
    // Asking for French records it as wanted; `set` then overwrites that with English, so the
    // French load finds itself outdated when it ends and does not switch.
    const slow = translation.loadAndSet('fr')
    translation.set('en')
    await slow
    expect(translation.locale).toBe('en')
  })
})

it("takes the device's language for a user without one", async () => {
  await translation.loadAndSet(null)
  expect(translation.locale).toBe('de')
  expect(fetched).not.toHaveBeenCalled()
})
