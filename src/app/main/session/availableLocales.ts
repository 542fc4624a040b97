/**
 * Takes the registry's type from the array itself, so another language needs no second
 * declaration.
 */
declare module '@/app/registry' {
  interface Services {
    availableLocales: typeof availableLocales
  }
}

/** The languages that people can choose. */
export const availableLocales = [
  { code: 'en', label: 'English' },
  { code: 'fr', label: 'Français' },
  { code: 'de', label: 'Deutsch' },
  { code: 'es', label: 'Español' },
]
