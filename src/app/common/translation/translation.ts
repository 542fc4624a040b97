import { shallowRef } from 'vue'
import { services } from '@/app/registry'
import type { Off } from '@/store/emitter'
import { appEvents } from '../appEvents'
import { readCatalog, type Catalog } from './catalog'
import dayjs from '../dates/dayjs'
import { neededOffline } from '../lazy/prefetch'
import { TrustedHtml } from '../safe'

declare module '@/app/registry' {
  interface Services {
    translation: Translation
  }
}

declare module '../appEvents' {
  interface AppEvents {
    translationChanged: [locale: string]
  }
}

type Values = Record<string, unknown>

const isRecord = (value: unknown): value is Values =>
  value !== null && typeof value === 'object' && Object.getPrototypeOf(value) === Object.prototype

/** Fills "{name}" from a record of values, or "{0}", "{1}" from several values. Letter case does not count. */
export function formatTranslationString(text: string, ...values: unknown[]): string {
  const named = values.length === 1 && isRecord(values[0]) ? values[0] : values
  return Object.entries(named).reduce((filled, [name, value]) => {
    const placeholder = new RegExp(`\\{${name.replace(/[^\w ]/g, '\\$&')}\\}`, 'gi')
    return filled.replace(placeholder, () => String(value))
  }, text)
}

const deviceLanguage = (): string => navigator.language?.slice(0, 2) || 'en'

// The application's own catalogs, and how dates are written, each loaded when its language is chosen, or else when the page is idle.
const ownCatalogs = new Map<string, () => Promise<[{ default: unknown }, unknown]>>([
  ['de', neededOffline(() => Promise.all([import('@/locales/de.json'), import('dayjs/locale/de')]))],
  ['es', neededOffline(() => Promise.all([import('@/locales/es.json'), import('../dates/spanish')]))],
  ['fr', neededOffline(() => Promise.all([import('@/locales/fr.json'), import('dayjs/locale/fr')]))],
])

async function fetchCatalog(language: string): Promise<Catalog | undefined> {
  const path = `/static/locales/${encodeURIComponent(language)}/all.js`
  const answer = await fetch(services.baseUrl.join(path))
  return answer.ok ? readCatalog(await answer.text(), language) : undefined
}

/** The language of the application. Templates that call `_` render again when it changes. */
export class Translation {
  readonly format = formatTranslationString
  /** How a day of the current year is written, in the letters of `formatDate`. */
  monthAndDay = 'MMM d'
  private readonly current = shallowRef<{ locale: string; catalog: Catalog }>({ locale: 'en', catalog: {} })
  /** The few texts that English shows otherwise than they are named, also where another language lacks them. */
  private readonly english = shallowRef<Catalog>({})
  private readonly catalogs = new Map<string, Catalog>()
  /** The language last asked for. Its catalog may still be on its way. */
  private wanted = 'en'

  get locale(): string {
    return this.current.value.locale
  }

  /** The language as `Intl` and the page name it: "pt-BR" for "pt_BR". */
  get languageTag(): string {
    return this.locale.replace('_', '-')
  }

  get catalog(): Catalog {
    return this.current.value.catalog
  }

  /** The text in the user's language, with its values filled in. */
  _ = (text: string, ...values: unknown[]): string =>
    formatTranslationString(this.entry(text)?.[1] || text, ...values)

  /** A message that holds markup. Values from outside pass `escaped` first. */
  _trust = (text: string, ...values: unknown[]): TrustedHtml => new TrustedHtml(this._(text, ...values))

  _n = (singular: string, plural: string, count: number, values: Values = {}): string => {
    const entry = this.entry(singular)
    const text = count > 1 ? entry?.[2] || plural : entry?.[1] || singular
    return formatTranslationString(text, { ...values, count })
  }

  isCatalogAvailable(language?: string | null): boolean {
    const code = language?.toLowerCase() ?? ''
    return this.catalogs.has(code) || ownCatalogs.has(code)
  }

  /** Nobody waits for it: without it, these texts are a little wrong. */
  async mendEnglish(): Promise<void> {
    const { default: mended } = await import('@/locales/en.json')
    this.english.value = mended as unknown as Catalog
  }

  /** Gets the catalog of a language; a language that has none is no error. */
  async load(language?: string | null): Promise<void> {
    if (!language || language === 'en' || this.catalogs.has(language.toLowerCase())) return
    try {
      const own = ownCatalogs.get(language.toLowerCase())
      const catalog = own ? ((await own())[0].default as Catalog) : await fetchCatalog(language)
      if (catalog) this.catalogs.set(language.toLowerCase(), catalog)
    } catch {
      // Without its catalog the language is English.
    }
  }

  /** Switches at once, or to one of the application's own languages as soon as its catalog is read. */
  set(language?: string | null): void {
    const locale = (this.wanted = language || deviceLanguage())
    const isUnread = this.isCatalogAvailable(locale) && !this.catalogs.has(locale.toLowerCase())
    if (isUnread) void this.loadAndSet(locale)
    else this.switchTo(locale)
  }

  async loadAndSet(language?: string | null): Promise<void> {
    const locale = (this.wanted = language || deviceLanguage())
    // The server is only asked for a language that the user chose.
    if (language || this.isCatalogAvailable(locale)) await this.load(locale)
    if (locale === this.wanted) this.switchTo(locale)
  }

  /** Calls the listener now and after every change of language. */
  on(listener: (locale: string) => void): Off {
    listener(this.locale)
    return appEvents.on('translationChanged', listener)
  }

  private switchTo(locale: string): void {
    if (locale === this.locale) return
    const catalog = this.catalogs.get(locale.toLowerCase())
    this.current.value = catalog ? { locale, catalog } : { locale: 'en', catalog: {} }
    dayjs.locale(this.locale in dayjs.Ls ? this.locale : 'en')
    if (catalog) this.monthAndDay = this.entry('MONTH_AND_DAY_DATE_FORMAT')?.[1] || this.monthAndDay
    else this.monthAndDay = 'MMM d'
    appEvents.emit('translationChanged', this.locale)
  }

  private entry(text: string): Catalog[string] | undefined {
    const catalog = Object.hasOwn(this.catalog, text) ? this.catalog : this.english.value
    return Object.hasOwn(catalog, text) ? catalog[text] : undefined
  }
}

export const translation = new Translation()
export const { _, _n, _trust } = translation
