/*
 * Supplies the four standard steps of the workspace tour as an extension list. The factory takes
 * baseUrl from the services and joins it with the path of each video, while titles and bodies go
 * through the translation.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import type { Services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    onboardingTourSteps: ExtensionList<TourStep[]>
  }
}

/** Title and body are shown as markup. */
export interface TourStep {
  title: string
  body: string
  /** The address of a video or picture. */
  media: string
}

/**
 * The list receives a function, not a finished array, so the texts are translated when that
 * function runs and not when the factory does. Order matters: the tour opens with the first entry,
 * whose title onboardingTour.browser.test.ts looks for.
 */
export const makeOnboardingTourSteps = ({ baseUrl }: Services): ExtensionList<TourStep[]> =>
  new ExtensionList(() => [
    {
      title: _('Welcome to your first workspace!'),
      body: _('Add cards and lists to your board. Click on a card to open it.'),
      media: baseUrl.join<string>('/static/tour/tour1.webm'),
    },
    {
      title: _('Try different ways to display cards'),
      body: _(
        'Change the visualization mode, grouping, filtering, etc... You can save your settings as a view in the sidebar',
      ),
      media: baseUrl.join<string>('/static/tour/tour2.webm'),
    },
    {
      title: _('Customize fields on cards'),
      body: _(
        'Add or remove fields on cards like you would with columns in a spreadsheet. Adding and removing fields on one card affects all the other cards.',
      ),
      media: baseUrl.join<string>('/static/tour/tour3.webm'),
    },
    {
      title: _('Get help and follow Morvane updates'),
      body: _(
        'You will find the help button at the bottom left of the screen. Discover our blog and product updates from the same menu.',
      ),
      media: baseUrl.join<string>('/static/tour/tour4.webm'),
    },
  ])
