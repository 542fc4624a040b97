/*
 * Asks for the object behind a token and returns a reactive state at once, which is filled when
 * the answer comes. `follow` sends a user who can read the workspace to it, and otherwise sets
 * `link`; `refuse` sets `error` and, outside an embed, explains it and leads away. After a wait,
 * `screen.ended` is checked before the next step, so that a page already left does not navigate.
 */
import { shallowReactive } from 'vue'
import { quietly } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import { isPassing, type LoadFailure } from '@/store'
import type { SharedLink } from './sharedLink'

/**
 * Both fields stay unset while the answer is awaited, and also when the user is sent on to the
 * workspace.
 */
interface OpenLink {
  /** Once it is to be shown here. */
  link?: SharedLink
  error?: string
}

/** Finds what a token stands for. Who may read its workspace is sent there. */
export function useSharedLink(token: string): OpenLink {
  const {
    authentification,
    connectivity,
    currentUser,
    embedService,
    projectsService,
    router,
    share_objectsService,
    swalService,
  } = useServices()
  const screen = useScreen()
  const state = shallowReactive<OpenLink>({})

  // The page has no push connection that could tell when the server is back.
  connectivity.disabled = true
  screen.whenEnded(() => (connectivity.disabled = false))

  async function refuse(failure: LoadFailure): Promise<void> {
    const mayCome = isPassing(failure)
    if (mayCome) state.error = _('This could not be loaded.')
    else state.error = failure.status === 403 ? _('Not authorized') : _('Not found')
    // An embedded page shows the error in its own place, with no dialog and no change of route.
    if (embedService.enabled) return
    await swalService.info(
      mayCome
        ? _('Check your connection and try again.')
        : _('This link is wrong, or it is no longer shared.'),
      state.error,
    )
    if (screen.ended) return
    if (currentUser.isAuthenticated()) await router.replace('/')
    else authentification.login()
  }

  // Asks for the board just to learn whether it can be read: any failure counts as no, and the
  // shared version is shown instead.
  async function slugIfReadable(project_id: number): Promise<string | undefined> {
    if (!currentUser.isAuthenticated()) return undefined
    const request = projectsService.get_board.prepare({ project_id })
    return quietly<{ slug: string }>(request.get).then(
      ({ slug }) => slug,
      () => undefined,
    )
  }

  async function follow(link: SharedLink): Promise<void> {
    const projectId = await slugIfReadable(link.object.project_id)
    if (screen.ended) return
    if (!projectId) return void (state.link = link)
    // A card with the ref 12 is opened by the hash `#12`, a view by its id in the query.
    const place =
      link.object_type === 'card' ? { hash: `#${link.object.ref}` } : { query: { view: link.object.id } }
    await router.replace({ name: 'project', params: { projectId }, ...place })
  }

  quietly<SharedLink>(share_objectsService.get.prepare({ token }).get).then(follow, (failure: LoadFailure) =>
    screen.ended ? undefined : refuse(failure),
  )
  return state
}
