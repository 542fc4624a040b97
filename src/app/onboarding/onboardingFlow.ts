/*
 * Works out which questions a new user gets, keeps the answers in one reactive object and leads
 * the user on afterwards. Steps and the decision to skip are settled once, at the start. A skipped
 * flow leaves for the organisation's hub right away; otherwise submitCustomizations or
 * finishInvite saves the answers, marks the user as onboarded and navigates.
 */
import { shallowReactive } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { toHub, toProjects } from '@/app/org/orgLinks'
import { toBoard } from '@/app/project/boardLinks'
import { services } from '@/app/registry'
import { updateUser } from '@/app/user/updateUser'
import { markAsOnboarded } from './markAsOnboarded'

declare module '@/app/main/session/config' {
  interface ServerConfig {
    onboarding_hide_preferred_template_tag?: boolean
  }
}

type Step = 'create-org' | 'customize-owner' | 'customize-invite' | 'customize-observer'

/**
 * The order counts: an invitation outranks all rights, and the right to create projects makes the
 * step for an organisation needless.
 */
function stepsOfUser(): Step[] {
  const { was_invited, can_create_projects, can_create_organizations } = services.currentUser
  if (was_invited) return ['customize-invite']
  if (can_create_projects) return ['customize-owner']
  return can_create_organizations ? ['create-org', 'customize-owner'] : ['customize-observer']
}

/** The questions that a new user is asked, and where their work begins afterwards. */
export function startOnboardingFlow() {
  const { appContext, currentUser, navSidebar, router, templateLibrary } = services
  const isInvited = !!currentUser.was_invited
  const steps = stepsOfUser()
  // With an organisation the flow opens on its last step: for 'create-org' and 'customize-owner'
  // that is 2 - 1 = 1. Only assignments to fields are tracked, so templateTags has to be replaced,
  // not filled in place.
  const flow = shallowReactive({
    steps,
    step: appContext.org ? steps.length - 1 : 0,
    /** Their organisation is at work already: there is nothing to ask. */
    isSkipped: !isInvited && !!appContext.org && appContext.projectsCount > 0,
    displayName: currentUser.display_name_value ?? '',
    templateTag: currentUser.preferred_template_library_tag,
    templateTags: [] as string[],
    orgCreated,
    submitCustomizations,
    finishInvite,
  })

  async function mark(): Promise<void> {
    // If the server has not noted the step, the sidebar stays as it is, but leaveFor still
    // navigates.
    if (!(await markAsOnboarded('user'))) return
    navSidebar.setDefaultVisibility(true)
    appContext.notify()
  }

  async function leaveFor(place: RouteLocationRaw): Promise<void> {
    await mark()
    await router.push(place)
  }

  function focusOnlyOrg(): void {
    const { focus, org, organizations } = appContext
    // With two or more organisations the focus is left alone.
    if (org && organizations.length === 1 && focus !== 'org') appContext.setFocusAsOrg(org)
  }

  function orgCreated(): void {
    // The new organisation is looked up only after the refresh, while the step advances without
    // waiting for it.
    void appContext.refresh().then(() => appContext.org && appContext.setFocusAsOrg(appContext.org))
    flow.step++
  }

  /** Rejected when the answers could not be saved, which the user has been told. */
  async function submitCustomizations(): Promise<void> {
    await updateUser({
      display_name: flow.displayName.trim() || null,
      preferred_template_library_tag: flow.templateTag ?? null,
    })
    focusOnlyOrg()
    const { org, organizations, projectsCount } = appContext
    // The library is for those who can start the first workspace. Existing workspaces, no right to
    // create them or a permission below 2 lead elsewhere; a missing permission counts as 0.
    if (org && (org.has_projects || !org.can_create_projects || (org.permission ?? 0) < 2)) {
      const first = org.has_projects && organizations[0]?.[1].query().first()
      // Without workspaces first is false, and with none found it is undefined; both lead to the
      // hub.
      return leaveFor(first ? toBoard(first) : toHub(org))
    }
    if (projectsCount) return leaveFor('/')
    void mark()
    await router.push({ name: 'templates', query: { onboarding: 1 } })
  }

  /** A name that could not be saved keeps nobody from their team. */
  async function finishInvite(): Promise<void> {
    await updateUser({ display_name: flow.displayName.trim() || null }).catch(() => {})
    const { org } = appContext
    // A permission of 0 is treated like having no organisation.
    if (!org?.permission) return leaveFor('/')
    focusOnlyOrg()
    return leaveFor({ ...toProjects(org), query: { onboarding: 1 } })
  }

  if (flow.isSkipped) void leaveFor(toHub(appContext.org!))
  else if (!isInvited) {
    // Invited users are never asked for a tag, so theirs are not loaded.
    void templateLibrary
      .loadTags()
      .then((tags) => (flow.templateTags = tags.filter((tag) => tag !== templateLibrary.featuredTag)))
  }
  return flow
}
