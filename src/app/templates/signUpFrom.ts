import { services } from '@/app/registry'
import type { Project } from '@/services/records'

declare global {
  interface Window {
    /** Offered by the web site that hosts the application, if it counts its visitors. */
    marketingCookies?: {
      init(): void
      set(namespace: string, key: string, value: string): void
    }
  }
}

/** Makes a user of a visitor, who then finds a copy of the workspace: in a dialog for a demonstration, else on the server's page. */
export async function signUpFrom(template: Project): Promise<void> {
  const { authentification, baseUrl, demoSignupModal, router } = services
  const { demo } = router.currentRoute.value.query
  if (demo) {
    window.marketingCookies?.set('morvane', 'demo', String(demo))
    return void demoSignupModal.open(template)
  }
  await authentification.handlerInstance.acceptCookie?.()
  location.assign(baseUrl.absolute(`/signup?create_project_from=${template.id}`))
}
