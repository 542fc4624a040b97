import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import type { LoadFailure } from '@/store'
import type { ProjectRoom } from './projectRoom'

interface Refused {
  refusal: string
  /** Another try may succeed. */
  isPassing?: boolean
}

/** A board with its workspace, whose saved cards are back; or the reason why it cannot be shown. */
type Opened = Found | Refused

interface Found {
  project: Project
  board: Card
  refusal?: undefined
  /** The room was joined before the question: nothing that others have done since is missed. */
  isHeard?: boolean
  /** The user changed something at that time. The answer may be older. */
  isOvertaken?: boolean
}

/** What a page asks for: the key of a workspace and, for a board below its top-level one, the number of the card. */
export interface BoardKey {
  key: string
  ref?: number
}

export async function openBoard(
  screen: Screen,
  { key, ref }: BoardKey,
  room?: Pick<ProjectRoom, 'isEntered'>,
): Promise<Opened | undefined> {
  const { connectivity, projectLocalStorage, projectStoreLoader, tarselServiceFactory } = services
  if (connectivity.offline) return openSaved(screen, { key, ref })
  const isHeard = room?.isEntered()
  const { traffic } = tarselServiceFactory
  let isOvertaken = traffic.writes > 0
  const stopFollowing = traffic.on('writing', () => (isOvertaken = true))
  let opened: Found
  try {
    const found = await projectStoreLoader.loadBoard(key, ref, () => !screen.ended)
    opened = { ...found, isHeard, isOvertaken }
  } catch (failure) {
    if (screen.ended) return undefined
    const { status } = failure as LoadFailure
    // The connection may have gone while the request was on its way, or too lately to count as lost.
    const isCutOff = !status && (connectivity.offline || !connectivity.online)
    return isCutOff ? openSaved(screen, { key, ref }) : explain(status)
  } finally {
    stopFollowing()
  }
  if (screen.ended) return undefined
  await projectLocalStorage.init(screen, opened.project)
  return opened
}

/** From what this device holds. */
async function openSaved(screen: Screen, { key, ref }: BoardKey): Promise<Opened | undefined> {
  const { cardStore, projectLocalStorage, projectStore } = services
  await projectStore.whenRestored()
  if (screen.ended) return undefined
  const project = projectStore.query({ slug: key }).first()
  // Of others the dashboard has brought no more than the name.
  if (project && (await projectLocalStorage.initSaved(screen, project))) {
    const board = ref
      ? cardStore.query({ project_id: project.id, ref }).first()
      : cardStore.tryGet(project.top_level_card_id)
    if (board) return { project, board }
  }
  return { refusal: _('Not found or not available offline!') }
}

function explain(status?: number): Refused {
  const { currentUser, deviceSession } = services
  if (status === 400 || status === 404) return { refusal: _('Not Found!') }
  if (status === 403) {
    // A token that has run out is refused here as a guest is: only the question who the user is brings that out.
    if (currentUser.isAuthenticated()) void currentUser.load(true)
    else if (!deviceSession.lapsed) void signIn()
    return { refusal: _('Not Authorized!') }
  }
  return {
    refusal: _('Something went wrong while fetching workspace data, please reload the page'),
    isPassing: true,
  }
}

/** A sign-in comes back to this page. Without one, the home screen offers the ways in. */
async function signIn(): Promise<void> {
  const { authentification, currentUser, router } = services
  const { path } = router.currentRoute.value
  await authentification.login()
  if (!currentUser.isAuthenticated() && router.currentRoute.value.path === path) await router.replace('/')
}
