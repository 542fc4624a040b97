/*
 * Brings up the app's modules for tests that talk to a test server, and signs a user in there. The
 * fake IndexedDB is imported first, so that it is in place before any module of the app runs.
 */
import 'fake-indexeddb/auto'
import '@/app/activities'
import '@/app/attributes'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/cross-project-views'
import '@/app/common'
import '@/app/main'
import '@/app/org'
import '@/app/project'
import { replaceService, services } from '@/app/registry'
import '@/app/requests'
import '@/services'
import { StoreLocalStorage, StoreRegistry } from '@/store'
import { post, url } from '../../../server/testServer'

/** Signs somebody in at the test server, on a device that holds nothing yet. */
export async function signIn(user: string): Promise<void> {
  const { token } = (await (await post('/test/token', { user })).json()) as { token: string }
  services.baseUrl.set(url)
  services.tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  replaceService('stylesheetService', { createTheme: (name: string) => name })
  // Saved records and those in memory both go, so nothing of an earlier user is left for the next
  // test.
  await StoreLocalStorage.clear()
  StoreRegistry.clearAll()
}
