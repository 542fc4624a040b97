/*
 * Builds the menu in which a place for a workspace is chosen. The entries come from the teams and
 * organisations of the app context, preceded by the user's own space if the user may create
 * workspaces. Choosing one passes an `OrgSelection` to the caller's `select`; the menu itself
 * keeps no selection.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable, services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    orgSelectorMenu: OrgSelectorMenu
  }
}

/** Where a workspace lives. */
export interface OrgSelection {
  /**
   * The type tells the user's own space from an organisation; selection goes by it before looking
   * at the id.
   */
  org?: { id: number; name: string; type: 'user' | 'org' }
  team?: { id: number; name: string }
}

type Current = OrgSelection | null | undefined
type Select = (selection: OrgSelection) => void

/** The user's own space, as a place for workspaces. */
export const ownSpace = () =>
  ({
    id: -1,
    name: services.currentUser.can_create_private_projects
      ? _('Your workspaces')
      : _('Your public workspaces'),
    type: 'user',
  }) as const

/** Offers the user's own space, and the organisations and teams in focus. */
export class OrgSelectorMenu extends Injectable('appContext', 'currentUser') {
  getMenu(current: Current, withTeams: boolean | undefined, select: Select): MenuSpec {
    // The inner function builds the items when it is called, so they follow the teams in the app
    // context at that moment.
    return { config: () => () => this.getMenuItems(current, withTeams, select) }
  }

  getMenuItems(current: Current, withTeams: boolean | undefined, select: Select): MenuItemSpec[] {
    const item = (label: string, selection: OrgSelection, isSelected: boolean): MenuItemSpec => ({
      label,
      selected: () => isSelected,
      action: () => select(selection),
    })
    // An organisation's own entry has no team and is marked only while no team is selected. With
    // Design in Acme selected, Design is marked and Acme is not.
    const items = this.appContext.teams
      .filter(({ team }) => withTeams || !team)
      .map(({ name, org, team }) =>
        item(
          name,
          {
            org: { id: org.id, name: org.name, type: 'org' },
            ...(team && { team: { id: team.id, name: team.name } }),
          },
          this.isSelectedOrg(org, current?.org) &&
            (team ? this.isSelectedTeam(team, current?.team) : !current?.team),
        ),
      )
    if (!this.currentUser.can_create_projects) return items
    const org = ownSpace()
    return [item(org.name, { org }, current?.org?.type === 'user'), ...items]
  }

  isSelectedOrg(org: { id: number }, selected?: OrgSelection['org']): boolean {
    return selected?.type === 'org' && selected.id === org.id
  }

  isSelectedTeam(team: { name: string }, selected?: OrgSelection['team']): boolean {
    // Goes by the name. `getMenuItems` asks only after the organisation has matched by id, so a
    // team Design elsewhere is not marked.
    return selected?.name === team.name
  }
}
