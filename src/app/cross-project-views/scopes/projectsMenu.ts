/*
 * Makes the menu in which workspaces are chosen: the selector component, loaded on demand, and a
 * warning tied to an empty choice. Both read the choice through the caller's getter, and the
 * selector reports a new one through `onChange`; the choice isn't held here.
 */
import { lazy } from '@/app/common/lazy'
import { valueWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import type { Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardsViewProjectsMenuFactory: ProjectsMenuFactory
  }
}

export interface ProjectsSelectorParams {
  /** The selector follows the refs that it reads. */
  getSelectedProjects: () => readonly Project[] | null
  onSelected: (projects: Project[], allSelected?: boolean) => void
  selectedProjectsIsNullForAll?: boolean
}

/** Its `params` are `ProjectsSelectorParams`. */
export const ProjectsSelectorMenu = lazy(() => import('./CardsViewProjectsSelectorMenuComponent.vue'))

export class ProjectsMenuFactory {
  getMenuItems(
    getSelectedProjects: () => readonly Project[],
    onChange: (projects: Project[]) => void,
  ): MenuItemSpec[] {
    const params: ProjectsSelectorParams = {
      getSelectedProjects,
      // Passes on the list alone: `allSelected` ends here.
      onSelected: (projects) => onChange(projects),
    }
    return [
      { component: ProjectsSelectorMenu, params },
      {
        label: _('You must select at least one workspace.'),
        icon: 'exclamation-triangle',
        classes: 'mod-warning',
        enabled: () => !getSelectedProjects().length,
      },
    ]
  }

  getMenu(getSelectedProjects: () => readonly Project[], onChange: (projects: Project[]) => void): MenuSpec {
    // The watched value is whether something is chosen: going from two workspaces to three leaves
    // it true, going from one to none turns it false, which is when the warning matters.
    return {
      config: () => () => this.getMenuItems(getSelectedProjects, onChange),
      options: { watch: valueWatch(() => getSelectedProjects().length > 0) },
    }
  }
}
