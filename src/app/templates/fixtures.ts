/*
 * Prepares tests of the templates: importing it registers their module and replaces connectivity
 * by one that is online.
 */
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import './index'

replaceService('connectivity', { online: true, offline: false, notifyConnectionRecovered: () => {} })

/** Signs somebody in, with all that a route waits for. */
export async function arriveAs(user: string): Promise<void> {
  await signIn(user)
  const { appContext, config, currentUser } = services
  currentUser.reset()
  appContext.reset()
  // Loaded after signing in, so that the answers are this user's.
  await Promise.all([config.reset().load(), currentUser.load()])
  await appContext.refresh()
}
