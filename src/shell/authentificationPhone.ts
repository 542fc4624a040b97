import { wantsRetry } from '@/app/common/lazy/wantsRetry'
import { translation } from '@/app/common/translation'
import type { Ending, SignInHandler } from '@/app/main/session/authentification'
import { Injectable } from '@/app/registry'
import { accessToken } from './accessToken'
import { bridge } from './bridge'
import { serverChoice } from './serverChoice'

declare module '@/app/registry' {
  interface Services {
    authentificationPhone: AuthentificationPhone
  }
}

const tokenMark = '#access_token='

/** Signs in on the server's pages in a browser window, which hands back a token. */
export class AuthentificationPhone
  extends Injectable('baseUrl', 'currentUser', 'deviceSession', 'phoneBrowserPopup', 'router')
  implements SignInHandler
{
  /** The page that asked for the sign-in. It outlasts an attempt, because a browser may block the first window. */
  private wanted?: string

  getCallbackUrl(): string {
    return this.phoneBrowserPopup.getCallbackUrl()
  }

  login(): Promise<void> {
    const { name, fullPath } = this.router.currentRoute.value
    // Only a browser is entered by links.
    if (bridge.platform === 'browser' && name && name !== 'home') this.wanted = fullPath
    return this.handleAuth(this.pageUrl('/login'))
  }

  signup(): Promise<void> {
    // A new account begins at the beginning.
    this.wanted = undefined
    // Where accounts are billed by the phone's store, the page must not offer to buy anything.
    return this.handleAuth(this.pageUrl('/signup') + (bridge.platform === 'iOS' ? '&hide_msg=1' : ''))
  }

  /** Resolves when the attempt is over, whatever came of it. */
  async handleAuth(url: string): Promise<void> {
    // A phone's window would still know whoever signed in there before.
    const lastUrl = (await this.phoneBrowserPopup.open(url, { clearCache: true })) ?? ''
    const token = lastUrl.split(tokenMark)[1]
    // Any other page could hand over a token of its own, and with it somebody else's account.
    if (!token || !lastUrl.startsWith(new URL(this.getCallbackUrl()).href)) return
    const { lapsed } = this.deviceSession
    await accessToken.set(token)
    if (!(await this.loadUser())) return
    this.deviceSession.announceSignIn()
    const { name, fullPath } = this.router.currentRoute.value
    const place = this.wanted ?? '/dashboard'
    this.wanted = undefined
    if (lapsed && name !== 'home' && name !== 'dashboard') return
    // Whoever came here as a guest has a screen that was prepared for nobody.
    if (fullPath === place) await this.router.reload()
    // A step back from there would only lead to it again.
    else if (name === 'home') await this.router.replace(place)
    else await this.router.push(place)
  }

  async acceptCookie(): Promise<void> {
    // A server elsewhere leads on to the application that it hosts itself.
    if (new URL(this.getCallbackUrl()).origin === location.origin) await accessToken.set(null)
  }

  async forget({ isSwitch }: Ending): Promise<void> {
    if (!isSwitch) bridge.forgetCookies?.(this.baseUrl.url)
    await accessToken.remove()
    if (isSwitch) await accessToken.leaveToCookie()
  }

  letGo(): void {
    accessToken.letGo()
  }

  async resume(): Promise<void> {
    this.wanted = undefined
    serverChoice.restore()
    await accessToken.restore()
  }

  async logout(): Promise<void> {
    this.wanted = undefined
    serverChoice.restore()
    await this.router.replace({ name: 'home' })
  }

  /** Answers whether somebody is signed in. Who has just made an account must not be left to make it again. */
  private async loadUser(): Promise<boolean> {
    const { currentUser } = this
    do await currentUser.load()
    while (!currentUser.isAuthenticated() && currentUser.isUnanswered && (await wantsRetry()))
    return currentUser.isAuthenticated()
  }

  private pageUrl(path: string): string {
    const next = encodeURIComponent(this.getCallbackUrl())
    return this.baseUrl.join(`${path}?flow=web_access_token&locale=${translation.locale}&next=${next}`)
  }
}
