/**
 * Holds the texts of the release announcements as plain data. `announcements` is keyed by a
 * version, a hyphen and a language, as in '8.12.0-fr', while `wording`, the labels around the
 * news, is keyed by the language alone. The keys are plain strings, so the compiler does not check
 * their form. A new announcement also needs its version and languages in the list in
 * releaseModal.ts, which decides what is offered and falls back to 'en' where a language is not
 * listed, as for 10.0.0 in French.
 */
interface Announcement {
  title: string
  introduction: string
  /**
   * Either this or `features` may be undefined, so whoever reads an entry must allow for both:
   * 10.0.0 has no sections, and the others have no features.
   */
  sections?: [heading: string, text: string][]
  /**
   * The icon is the name of a Bootstrap icon and is not translated. Both halves are strings, so
   * the compiler does not notice a pair written the wrong way round.
   */
  features?: [icon: string, label: string][]
}

/** By version and language. Each is written in its language, and none goes through the catalogs. */
export const announcements: Record<string, Announcement> = {
  '7.0.0-en': {
    title: 'A new way to get around',
    introduction: 'Everything that you work on is now one click away, on every page.',
    sections: [
      ['One sidebar', 'Your inbox, your favorites and the workspaces of your teams stand at the left.'],
      ['Your colors', 'Choose whether the sidebar or the top bar carries the color of a workspace.'],
    ],
  },
  '7.0.0-fr': {
    title: 'Une nouvelle navigation',
    introduction: 'Tout votre travail est désormais à un clic, sur chaque page.',
    sections: [
      ['Une seule barre latérale', 'Votre boîte de réception, vos favoris et vos espaces sont à gauche.'],
      ['Vos couleurs', 'Choisissez la barre qui porte la couleur de vos espaces de travail.'],
    ],
  },
  '7.2.0-en': {
    title: 'Views that stay',
    introduction: 'Filter, group and sort a board once, and come back to it whenever you like.',
    sections: [
      ['Saved views', 'Keep a view for yourself, or offer it to everybody in the workspace.'],
      ['Shared links', 'Show a view to people who have no account.'],
    ],
  },
  '7.2.0-fr': {
    title: 'Des vues qui restent',
    introduction: 'Filtrez, groupez et triez un tableau une fois, puis retrouvez-le quand vous voulez.',
    sections: [
      ['Vues enregistrées', 'Gardez une vue pour vous, ou proposez-la à tout l’espace de travail.'],
      ['Liens partagés', 'Montrez une vue à des personnes qui n’ont pas de compte.'],
    ],
  },
  '8.12.0-en': {
    title: 'Dashboards across workspaces',
    introduction: 'See how all your work stands, on one page.',
    sections: [
      ['Charts from any search', 'Turn a search into a dashboard, and find it again in the sidebar.'],
      ['Quick switch', 'Press Shift and S anywhere to find a card or a workspace.'],
    ],
  },
  '8.12.0-fr': {
    title: 'Des tableaux de bord transversaux',
    introduction: 'Voyez où en est tout votre travail, sur une seule page.',
    sections: [
      ['Des graphiques pour chaque recherche', 'Faites d’une recherche un tableau de bord.'],
      ['Accès rapide', 'Appuyez sur Maj et S pour trouver une carte ou un espace de travail.'],
    ],
  },
  '10.0.0-en': {
    title: 'Welcome to Morvane 10',
    introduction: 'More ways to look at your work, and fewer steps to get it done.',
    features: [
      ['bi-table', 'Tables'],
      ['bi-bar-chart-steps', 'Timelines'],
      ['bi-ui-checks', 'Forms'],
      ['bi-lightning-charge', 'Automations'],
      ['bi-speedometer2', 'Dashboards'],
      ['bi-cloud-download', 'Offline work'],
    ],
  },
}

/**
 * Serves as the type of each language in `wording` as well: a label added here must also be added
 * to the French ones, or the code no longer compiles.
 */
const english = {
  close: 'Close',
  blog: 'Read more on our blog',
  appearance: 'More in your appearance settings',
  sidebar: 'Sidebar',
  topbar: 'Topbar',
}

/** What stands around the announcements. */
export const wording: Record<string, typeof english> = {
  en: english,
  fr: {
    close: 'Fermer',
    blog: 'En savoir plus sur notre blog',
    appearance: 'Plus de choix dans vos réglages d’apparence',
    sidebar: 'Barre latérale',
    topbar: 'Barre supérieure',
  },
}
