import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { Injectable } from '@/app/registry'
import type { GroupBySpec, View } from '@/services/records'
import { isEqual } from '@/store'
import type { BoardContext } from './boardContext'
import type { ViewModeOptions } from './boardScope'
import type { BoardGroupBy } from './BoardGroupBy'

declare module '@/app/registry' {
  interface Services {
    projectViewUtils: ProjectViewUtils
  }
}

type Settings = Partial<View>

const settings = [
  'filter',
  'mode',
  'mode_options',
  'group_by',
  'include_archived',
  'include_descendants',
] as const

/** What a small screen leaves out of a view is not to get lost for the others. */
function withHiddenPart(settings: Settings, { group_by, mode_options }: View): Settings {
  const [columns, lanes] = [settings.group_by ?? []].flat()
  const hiddenLanes = [group_by].flat()[1]
  const keepsLanes = hiddenLanes && lanes?.type === 'nothing' && !isEqual(hiddenLanes, columns)
  const { stretched, wide }: ViewModeOptions = { ...mode_options }
  return {
    ...settings,
    ...(keepsLanes && { group_by: [columns, hiddenLanes] }),
    mode_options: { ...settings.mode_options, ...(stretched && { stretched }), ...(!!wide && { wide }) },
  }
}

/** Turns the state of a board into the settings of a view, and reads them. */
export class ProjectViewUtils extends Injectable('cardsViewsViewUtils', 'projectViewModes') {
  buildCleanModeOptions(options: View['mode_options'] | null | undefined): View['mode_options'] {
    return this.cardsViewsViewUtils.buildCleanModeOptions(options)
  }

  buildCleanGroupBySpec(positions: readonly BoardGroupBy[] | null): GroupBySpec[] | null {
    return positions && positions.map(({ spec: { type, id } }) => ({ type, id }))
  }

  buildViewPropsFromBoardContext(boardContext: BoardContext): Settings {
    const { activeView, isReduced, viewMode, viewModeOptions } = boardContext.top()
    const settings: Settings = {
      project_id: boardContext.getProject().id,
      card_ref: boardContext.getBoard().ref,
      group_by: viewMode?.groupable ? this.buildCleanGroupBySpec(boardContext.getGroupBy()) : null,
      filter: viewMode?.filterable ? boardContext.getSearch().query : '',
      mode: viewMode?.name,
      mode_options: this.buildCleanModeOptions({ ...viewModeOptions.data }),
      include_archived: boardContext.areArchivedIncluded(),
      include_descendants: boardContext.areAllDescendantsIncluded(),
    }
    return isReduced && activeView ? withHiddenPart(settings, activeView) : settings
  }

  buildDefaultViewPropsFromBoardContext(boardContext: BoardContext): Settings {
    return {
      project_id: boardContext.getProject().id,
      card_ref: boardContext.getBoard().ref,
      limit_to_ref: false,
      group_by: [{ type: 'group_type' }, { type: 'nothing', id: 'nothing' }],
      filter: '',
      mode: this.getViewModeFromSpec()?.name,
      mode_options: {},
      include_archived: false,
      include_descendants: false,
    }
  }

  /** What a view shows, without what it is called, whose it is and for which boards: a draft is always of one board. */
  getPropsRelatedToContext(view: Settings): Settings {
    const names = view.project_id ? settings : ([...settings, 'filter_scopes'] as const)
    return Object.fromEntries(names.map((name) => [name, view[name]]))
  }

  /** Without a name, the first mode. A mode that is not known shows nothing. */
  getViewModeFromSpec(name?: string | null): ViewModeDescriptor {
    const modes = this.projectViewModes.get()
    const known = name === 'checklist' ? 'list' : name
    const mode = known ? modes.find((mode) => mode.name === known) : modes[0]
    return mode ?? { name: '', title: '' }
  }
}
