import { Injectable, services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    authentification: Authentification
  }
}

/** The way in and out of a session: in a window of the phone, or through the server's pages. */
export interface SignInHandler {
  login(): unknown
  signup(): unknown
  /** Runs when nothing of the session is left on the device. */
  logout(): unknown
  /** Gives up what proves who the user is. */
  forget?(): Promise<void>
  /** The same for this tab alone, after another one has ended the session. */
  letGo?(): void
  /** Takes the server and the proof as another tab has left them on the device. */
  resume?(): Promise<void>
}

type SignInHandlerName = 'authentificationRedirect' | 'authentificationPhone'

export class Authentification extends Injectable(
  'deviceSession',
  'offlineSync',
  'router',
  'swalService',
  'translation',
) {
  private handlerName: SignInHandlerName = 'authentificationRedirect'
  private leaving?: Promise<void>

  setHandler(name: SignInHandlerName): void {
    this.handlerName = name
  }

  get handlerInstance(): SignInHandler {
    return services[this.handlerName]
  }

  login(): unknown {
    return this.handlerInstance.login()
  }

  signup(): unknown {
    return this.handlerInstance.signup()
  }

  clearStorageBeforeLogout(): Promise<void> {
    return this.deviceSession.clear()
  }

  /** As the user asks for it: what still waits for the connection is sent first, or given up knowingly. */
  async signOut(): Promise<void> {
    const { offlineSync, swalService, translation } = this
    if (await offlineSync.sendNow()) return this.logout()
    const text = translation._('Some data have not been synchronized and will be lost if you leave the page')
    const confirmButtonText = translation._('Logout')
    return swalService.confirm({ title: translation._('Are you sure?'), text, confirmButtonText }, () =>
      this.logout(),
    )
  }

  /** The server may ask for it while the user does. */
  logout(): Promise<void> {
    this.leaving ??= this.leave().finally(() => (this.leaving = undefined))
    return this.leaving
  }

  private async leave(): Promise<void> {
    // Screens end before what they show is taken away, so that none of them asks for it again.
    await this.router.replace({ name: 'logout' })
    await this.clearStorageBeforeLogout()
    await this.handlerInstance.logout()
  }
}
