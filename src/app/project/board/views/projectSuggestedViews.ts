/*
 * Offers ready-made views as presets. Each `create` returns only some settings of a view: a mode,
 * and with it a filter, options or a grouping as needed. The filters come from the shared terms of
 * `vql`, so their wording is not repeated here.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import { cardTerms, ownTerms } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { View } from '@/services/records'
import type { BoardContext } from '../boardContext'

declare module '@/app/registry' {
  interface Services {
    projectSuggestedViews: typeof projectSuggestedViews
  }
}

export interface SuggestedViewPreset {
  title: string
  icon: string
  create(context: BoardContext): Partial<View>
}

/** What a filter finds need not stand in any of the columns. */
const mode_options = { showUngroupedCards: true }

export const projectSuggestedViews = new ExtensionList<SuggestedViewPreset[]>(() => [
  {
    title: _("Cards which I'm assigned to"),
    icon: 'bi-person-fill',
    create: () => ({ mode: 'list', filter: ownTerms.assigned, mode_options }),
  },
  {
    title: _('Recently updated cards'),
    icon: 'clock-o',
    create: () => ({ mode: 'table', filter: cardTerms.updatedLately, mode_options }),
  },
  {
    title: _('Activities from last week'),
    icon: 'history',
    // Has no filter of its own: the range of dates sits in the mode options.
    create: () => ({ mode: 'activities', mode_options: { filters: { dates: 'last_week' } } }),
  },
  {
    title: _('Workload'),
    icon: 'mvfi-timeline',
    // The grouping is looked up when `create` runs, since it depends on the fields of the open
    // workspace. Without a field of type 'members' it is `null`.
    create: () => ({
      mode: 'timeline',
      group_by: services.projectViewCreatorUtils.findBestGroupBy('members'),
    }),
  },
  {
    title: _('Archived cards'),
    icon: 'archive',
    create: () => ({ mode: 'table', filter: cardTerms.archived, include_archived: true, mode_options }),
  },
])
