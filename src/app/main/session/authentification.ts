import { unsentFiles } from '@/app/common/files/unsentFiles'
import { allDrafts } from '@/app/common/text/composing/drafts'
import { hasUnsaved } from '@/app/common/text/composing/unsavedTexts'
import { _ } from '@/app/common/translation'
import { Injectable, services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    authentification: Authentification
  }
}

export interface Ending {
  /** The server's cookie stays: it is about to stand for somebody else. */
  isSwitch?: boolean
  /** Nobody was asked: what the person has written and not saved waits here for their next sign-in. */
  keepsUnsaved?: boolean
}

/** The way in and out of a session: in a window of the phone, or through the server's pages. */
export interface SignInHandler {
  login(): unknown
  signup(): unknown
  /** A page of the server is to sign somebody in with a cookie alone, and may lead back here. */
  acceptCookie?(): Promise<void>
  /** Runs when nothing of the session is left on the device. */
  logout(): unknown
  /** Gives up what proves who the user is. */
  forget?(ending: Ending): Promise<void>
  /** The same for this tab alone, after another one has ended the session. */
  letGo?(): void
  /** Takes the server and the proof as another tab has left them on the device. */
  resume?(): Promise<void>
}

type SignInHandlerName = 'authentificationRedirect' | 'authentificationPhone'

export class Authentification extends Injectable(
  'baseUrl',
  'connectivity',
  'deviceSession',
  'offlineSync',
  'router',
  'swalService',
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

  clearStorageBeforeLogout(ending?: Ending): Promise<void> {
    return this.deviceSession.clear(ending)
  }

  /** Leaves for a page of the server that goes on as another user, with nothing of this one on the device. */
  async switchUser(path: string): Promise<void> {
    if (!this.connectivity.online) {
      const text = _(
        'Cannot connect to Morvane servers. Please check your Internet connection or contact support',
      )
      return void this.swalService.error(text)
    }
    // The choice of server is among what is cleared.
    const address = this.baseUrl.join(path)
    return this.sendWaitingBefore(_('Confirm'), async () => {
      await this.router.replace({ name: 'logout' })
      await this.clearStorageBeforeLogout({ isSwitch: true })
      location.replace(address)
    })
  }

  /** As the user asks for it. */
  signOut(): Promise<void> {
    return this.sendWaitingBefore(_('Logout'), () => this.logout())
  }

  /** The server may ask for it while the user does. */
  logout(ending?: Ending): Promise<void> {
    this.leaving ??= this.leave(ending).finally(() => (this.leaving = undefined))
    return this.leaving
  }

  /** What still waits for the connection is sent first. That and half-written texts are given up knowingly. */
  private async sendWaitingBefore(confirmButtonText: string, end: () => Promise<void>): Promise<void> {
    const isSent = await this.offlineSync.sendNow()
    await unsentFiles.load()
    // The place of a text or file may be gone. Then this question alone shows it.
    const unsaved = [...allDrafts(), ...unsentFiles.all().map(({ file }) => file.name)]
    if (isSent && !hasUnsaved() && !unsaved.length) return end()
    const warning = this.offlineSync.wouldLose()
      ? _('Some data have not been synchronized and will be lost if you leave the page')
      : _('Something that you have begun is not saved yet. It will be lost.')
    const text = [warning, ...unsaved].join('\n\n')
    return this.swalService.confirm(
      { title: _('Are you sure?'), text, confirmButtonText, startsAtCancel: true },
      end,
    )
  }

  private async leave(ending?: Ending): Promise<void> {
    // Screens end before what they show is taken away, so that none of them asks for it again.
    await this.router.replace({ name: 'logout' })
    await this.clearStorageBeforeLogout(ending)
    await this.handlerInstance.logout()
  }
}
