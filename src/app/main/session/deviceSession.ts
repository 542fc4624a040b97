import { clearLocal, readLocal, removeLocal, writeLocal } from '@/app/common/browser/localValue'
import { appEvents } from '@/app/common/appEvents'
import { unsentFiles } from '@/app/common/files/unsentFiles'
import { madeHereKey } from '@/app/common/records/madeHere'
import { draftKeys } from '@/app/common/text/composing/drafts'
import { Injectable, type Services } from '@/app/registry'
import { session, StoreRegistry } from '@/store'
import { waitingWrites } from '../offline/waitingWrites'
import type { Ending } from './authentification'

declare module '@/app/registry' {
  interface Services {
    deviceSession: DeviceSession
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The local storage was emptied for the next person, who goes on with the same server. */
    deviceChangedHands: []
  }
}
declare module './otherTabs' {
  interface TabNews {
    /** By a sign-out, a change of server or another person's sign-in. The device is in order already. */
    sessionEnded: [ending?: Ending]
    signedIn: [person: string]
  }
}

const ownerKey = 'deviceOwner'

/**
 * Who is signed in, to which server, in which tabs. The device holds the things of one person of one server, and
 * all tabs show that person. Only a sign-out or another person's sign-in clears it: a token that has run out does not.
 */
export class DeviceSession extends Injectable(
  'authentification',
  'baseUrl',
  'clearLocalStorage',
  'currentUser',
  'otherTabs',
  'router',
) {
  /** The person whose token has run out in this tab. What it shows and what waits in it is still theirs. */
  lapsed?: { person: string; author: ReturnType<Services['currentUser']['embed']> }
  private admitting: Promise<void> = Promise.resolve()
  private changing: Promise<void> = Promise.resolve()

  /** The user of this tab, by a name that nobody on another server has. */
  get person(): string {
    return this.lapsed?.person ?? this.nameOf(this.currentUser.id)
  }

  belongsTo(userId: number): boolean {
    return readLocal(ownerKey, '') === this.nameOf(userId)
  }

  /** The server has said who the user is. Settles when nothing of anybody else is left. */
  admit(userId: number): Promise<void> {
    return (this.admitting = this.admitting.catch(console.error).then(() => this.handOver(userId)))
  }

  announceSignIn(): void {
    this.otherTabs.tell('signedIn', this.person)
  }

  /** Removes everything that belongs to the user from all tabs and from the device. */
  clear(ending?: Ending): Promise<void> {
    return this.endEverywhere(async () => {
      if (ending?.keepsUnsaved) return clearLocal([ownerKey, madeHereKey, ...draftKeys()])
      clearLocal()
      await Promise.all([waitingWrites.clear(), unsentFiles.clear()])
    }, ending)
  }

  /** The next server gets nothing of this one. What waits for this one stays until somebody signs in. */
  changeServer(choose: () => void): Promise<void> {
    return this.endEverywhere(() => {
      for (const copy of ['config', 'user']) removeLocal(copy)
      choose()
    })
  }

  followOtherTabs(): void {
    this.otherTabs.join()
    this.otherTabs.on('sessionEnded', (ending) => void this.inTurn(() => this.followEnd(ending)))
    this.otherTabs.on('signedIn', (person) => void this.inTurn(() => this.followSignIn(person)))
  }

  private nameOf(userId: number | null): string {
    return `${userId}@${this.baseUrl.url}`
  }

  private inTurn(change: () => Promise<void>): Promise<void> {
    return (this.changing = this.changing.catch(console.error).then(change))
  }

  private endEverywhere(tidy: () => void | Promise<void>, ending: Ending = {}): Promise<void> {
    return this.inTurn(async () => {
      // A device that can't forget the proof must still forget the rest.
      await this.authentification.handlerInstance.forget?.(ending).catch(console.error)
      await session.end()
      await tidy()
      this.otherTabs.tell('sessionEnded', ending)
    })
  }

  private async handOver(userId: number): Promise<void> {
    const { currentUser } = this
    if (currentUser.id === userId || this.lapsed?.person === this.nameOf(userId)) return
    if (currentUser.isAuthenticated() || this.lapsed) return this.startAfresh()
    if (this.belongsTo(userId)) return
    const formerOwner = readLocal(ownerKey, '')
    if (formerOwner) {
      clearLocal()
      appEvents.emit('deviceChangedHands')
    }
    // Records whose owner isn't known are nobody's to see either.
    await StoreRegistry.whenRestored()
    await this.clearLocalStorage.clearAll()
    writeLocal(ownerKey, this.nameOf(userId))
    for (const left of [waitingWrites, unsentFiles]) void left.clear(this.nameOf(userId))
    if (formerOwner) this.otherTabs.tell('sessionEnded')
  }

  /** Somebody else has signed in on the server's pages, behind the back of open screens. */
  private async startAfresh(): Promise<never> {
    await session.end()
    location.reload()
    return new Promise(() => {})
  }

  /** A tab that slept may hear of it long after the next sign-in, so it takes nothing from the device but copies. */
  private async followEnd({ isSwitch }: Ending = {}): Promise<void> {
    const handler = this.authentification.handlerInstance
    await this.router.replace({ name: 'logout' })
    handler.letGo?.()
    await session.end()
    await handler.resume?.()
    // Signing out would end the new session, too. By the time this tab is looked at, the cookie has changed.
    if (isSwitch) addEventListener('focus', () => location.replace(location.pathname), { once: true })
    else if (readLocal(ownerKey, '')) await this.router.replace({ name: 'home' })
    else await handler.logout()
  }

  private async followSignIn(person: string): Promise<void> {
    const { currentUser, router } = this
    // A device that can't note its owner hasn't told of the change.
    if (currentUser.isAuthenticated() && person !== this.person) return this.followEnd()
    await this.authentification.handlerInstance.resume?.()
    if (currentUser.isAuthenticated()) return
    const { lapsed } = this
    // Not waited for: the answer to a session that ends meanwhile never comes.
    void currentUser.load().then(async () => {
      if (!currentUser.isAuthenticated()) return
      if (router.currentRoute.value.name === 'home') await router.replace({ name: 'dashboard' })
      else if (!lapsed) await router.reload()
    })
  }
}
