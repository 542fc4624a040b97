/*
 * Builds the user's menu: the account, the organisation in focus with a submenu to switch it,
 * general links, administration for those who may see it, and the logout. `appContext` holds the
 * focus, which is an organisation, the private workspaces or nothing; `currentFocus` shows it and
 * `focuses` changes it. Choosing a focus sets it first and then goes to a page that fits.
 * Conditions given as functions are asked later than the items are built, so they can follow
 * changes.
 */
import { safeColor } from '@/app/common/colors'
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { openExternal, pictureUrl } from '@/app/common/safe'
import { _ } from '@/app/common/translation'
import { toHub } from '@/app/org/orgLinks'
import type { StoredOrg } from '@/app/org/orgStore'
import { Injectable } from '@/app/registry'
import { links } from '@/links'

declare module '@/app/registry' {
  interface Services {
    userMenuFactory: UserMenuFactory
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    /** For places where the session belongs to another system. */
    hide_logout?: boolean
  }
}

/** An organisation shows by its logo, else by its colour. */
function faceOf({ name, logo_url, color }: StoredOrg) {
  // The logo counts only if `pictureUrl` accepts it; otherwise the colour is used, and with
  // neither there is a building icon.
  const img = pictureUrl(logo_url)
  if (img) return { label: name, img }
  return color ? { label: name, color: safeColor(color) } : { label: name, icon: 'bi-building' }
}

/** The menu of the user: who is signed in, in which organisation they work, and the way out. */
export class UserMenuFactory extends Injectable(
  'appContext',
  'authentification',
  'config',
  'currentUser',
  'orgSettingsModal',
  'router',
) {
  get(): MenuSpec {
    return { config: () => () => this.getItems() }
  }

  getItems(): MenuItemSpec[] {
    const { display_name, username, avatar } = this.currentUser
    const { appContext, router } = this
    return [
      { subheader: _('Connected as') },
      {
        label: display_name ? `${display_name} (@${username})` : username,
        img: pictureUrl(avatar),
        classes: 'mod-member',
      },
      {
        label: _('Account settings'),
        icon: 'bi-gear-fill',
        offline: false,
        action: () => void router.push({ name: 'account' }),
      },
      '--',
      { subheader: _('Organization') },
      this.currentFocus(),
      {
        label: _('Switch organization'),
        icon: 'bi-arrow-left-right',
        // A function, so the list of organisations is built when the submenu is read and not along
        // with the main menu.
        submenu: () => () => this.focuses(),
      },
      {
        label: _('Organization settings'),
        icon: 'bi-gear-fill',
        // The organisation is looked at only while it is the focus. This check is also what lets
        // the action below take `org` as present.
        enabled: () => appContext.focus === 'org' && appContext.org?.isAdmin,
        action: () => void this.orgSettingsModal.open(appContext.org!),
      },
      '--',
      {
        label: _('Template library'),
        offline: false,
        action: () => void router.push({ name: 'templates' }),
      },
      { label: _('Roadmap'), action: () => openExternal(links.roadmap) },
      { label: _('Blog'), action: () => openExternal(links.blog) },
      { label: _('Leave a review'), action: () => openExternal(links.reviews) },
      ...(this.currentUser.is_morvane_admin ? this.adminItems() : []),
      { label: '--', enabled: () => !this.config.hide_logout },
      {
        label: _('Logout'),
        icon: 'bi-box-arrow-right',
        classes: 'mod-stays',
        offline: false,
        // The line above carries the same condition, so that no line is left at the end of the
        // menu when the logout is hidden.
        enabled: () => !this.config.hide_logout,
        action: () => void this.authentification.signOut(),
      },
    ]
  }

  private adminItems(): MenuItemSpec[] {
    // The three pages share one route and differ by hash; the overview has an empty one.
    const page = (label: string, hash = ''): MenuItemSpec => ({
      label,
      offline: false,
      action: () => void this.router.push({ name: 'admin', hash }),
    })
    return [
      '--',
      { subheader: _('Admin'), offline: false },
      page(_('Overview')),
      page(_('Users'), '#users'),
      page(_('Organizations'), '#orgs'),
    ]
  }

  /**
   * Shows the state without an action. The focus `org` implies that `org` is set, which the
   * assertion relies on; any focus other than the two named reads as all organisations.
   */
  private currentFocus(): MenuItemSpec {
    const { focus, org } = this.appContext
    if (focus === 'org') return faceOf(org!)
    if (focus === 'private') return { label: _('Personal & shared workspaces'), icon: 'bi-person-circle' }
    return { label: _('All organizations at once') }
  }

  private focuses(): MenuItemSpec[] {
    const { appContext, currentUser, router } = this
    const toDashboard = (hash = '') => void router.push({ name: 'dashboard', hash })
    // Observers are refused first, so an observer cannot create an organisation even with one of
    // the other two rights.
    const mayCreate = () =>
      !currentUser.is_observer && (currentUser.is_morvane_admin || currentUser.can_create_organizations)
    return [
      {
        label: _('All organizations at once'),
        icon: 'bi-grid',
        selected: () => !appContext.focus,
        action: () => {
          appContext.unfocus()
          toDashboard()
        },
      },
      {
        label: _('Personal & shared workspaces'),
        icon: 'bi-person-circle',
        // Someone who cannot create workspaces is not offered the private focus.
        enabled: () => currentUser.can_create_projects,
        selected: () => appContext.focus === 'private',
        action: () => {
          appContext.setFocusAsPrivate()
          toDashboard()
        },
      },
      ...appContext
        .getUserOrgs()
        .filter(({ permission }) => permission)
        .map((org): MenuItemSpec => ({
          ...faceOf(org),
          // Both parts are needed: the id tells the organisations apart, and the focus keeps an
          // entry unmarked while the private workspaces or everything is chosen.
          selected: () => appContext.focus === 'org' && appContext.org?.id === org.id,
          action: () => {
            appContext.setFocusAsOrg(org)
            void router.push(toHub(org))
          },
        })),
      { label: '--', enabled: mayCreate },
      {
        label: _('Create new organization'),
        icon: 'plus',
        enabled: mayCreate,
        // The focus is dropped first, as the new organisation belongs to none of those listed; the
        // hash tells the dashboard what is wanted.
        action: () => {
          appContext.unfocus()
          toDashboard('#create-org')
        },
      },
    ]
  }
}
