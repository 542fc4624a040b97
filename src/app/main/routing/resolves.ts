/*
 * Computes what routes wait for before their screens open. The order comes from awaiting `other`,
 * not from the order of the keys: the locale and the workspaces wait for the user, and a team
 * waits for its organisation. When the load of an organisation or a team fails, the answer is a
 * saved record or null, not a rejection.
 */
import { keepTrying, tryLater } from '@/app/common/records/tryLater'
import { translation } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { StoredOrg } from '@/app/org/orgStore'
import { isPassing, type LoadFailure } from '@/store'
import type { Resolves } from './entries'

/** What every screen behind the home screen waits for. */
export const shared: Resolves = {
  configLoad: () => services.config.load(),
  userSession: () => services.currentUser.load(),
  translationLocale: async (_route, other) => {
    await other('userSession')
    await translation.loadAndSet(services.currentUser.locale)
  },
  userProjects: async (_route, other) => {
    await other('userSession')
    // False makes do with workspaces that are loaded or on their way, so a change of route does
    // not ask for them again.
    await services.appContext.refresh(false)
  },
}

/** The organisation that the address names; null when it can't be had, which its screens explain. */
export const org: Resolves[string] = async ({ params }, other) => {
  // Its flags depend on who the user is.
  await other('userSession')
  const { connectivity, interfaceTheme, orgStore, orgStoreLoader } = services
  const slug = String(params.slug)
  async function findSaved() {
    // A query made before the store is restored could miss a saved organisation.
    await orgStore.whenRestored()
    return orgStore.query({ slug }).first() ?? null
  }
  if (connectivity.offline) return findSaved()
  try {
    const org = await orgStoreLoader.loadBySlug(slug)
    interfaceTheme.setPageColor(org.color)
    return org
  } catch (failure) {
    // A lasting failure gives null even if a saved copy exists; only a passing one falls back to
    // it.
    if (!isPassing(failure as LoadFailure)) return null
    // What the saved one lacks comes later.
    tryLater(() => void keepTrying(() => orgStoreLoader.loadBySlug(slug)))
    return findSaved()
  }
}

export const team: Resolves[string] = async ({ params }, other) => {
  // Null is handed on below without asking for a team.
  const org = await other<StoredOrg | null>('org')
  const { teamStore, teamStoreLoader } = services
  const slug = String(params.teamSlug)
  return (
    org &&
    teamStoreLoader.get
      .load(org.id, slug)
      .catch((failure: LoadFailure) =>
        isPassing(failure) ? (teamStore.scopedByOrg(org).query({ slug }).first() ?? null) : null,
      )
  )
}

/**
 * Offline the value is true, and no charts are requested.
 */
export const charts: Resolves[string] = () =>
  services.connectivity.offline || services.cardsViewReport.loadCharts()

export const adminConfig: Resolves[string] = async () => {
  const answer = await services.adminService.get_admin_config().get(null, () => {})
  // Without an answer the screen gets an empty object instead of undefined.
  return answer?.data ?? {}
}
