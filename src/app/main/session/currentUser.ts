import { appEvents } from '@/app/common/appEvents'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { touch } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { Id, User } from '@/services/records'
import { session } from '@/store/session'
import { Deferred } from '@/app/common/deferred'

declare module '@/app/registry' {
  interface Services {
    currentUser: CurrentUser
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    signedIn: []
  }
}

/** The signed-in user, or a guest, of whom little is known. */
type SessionUser = Partial<Omit<User, 'id'>> &
  Pick<User, 'username' | 'display_name' | 'avatar' | 'app_params'> & {
    /** Null for a guest. */
    id: number | null
  }

/** What permission tests read of an organisation: `permission` is the user's level in it. */
interface OrgRights {
  id: Id
  type?: string
  permission?: number | null
}

interface OwnedProject {
  owner?: OrgRights | null
  team?: { id: Id } | null
}

const copyKey = 'user'
const Base = Injectable('baseUrl', 'connectivity', 'deviceSession', 'teamStore', 'userService')

/** The user of this session, a guest while signed out. One object serves for the whole run. */
export interface CurrentUser extends SessionUser {}
export class CurrentUser extends Base {
  loaded = false
  /** The last load did not find out who the user is: the server failed or was out of reach. */
  isUnanswered = false
  /** Takes the place of the server's first answer. */
  preloaded?: User
  /** What is known of the user. Every key also stands on this object. */
  private record: Partial<SessionUser> = {}
  private readonly firstLoad = new Deferred()

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    this.reset()
  }

  /** Settles when the first load of the run has ended, whatever its outcome. */
  get promise(): Promise<void> {
    return this.firstLoad.promise
  }

  then<T>(callback: () => T): Promise<T> {
    return this.promise.then(callback)
  }

  isAuthenticated(): boolean {
    return this.id !== null
  }

  /** Whether this is the user's personal space. */
  isSelfUserOrg(org?: OrgRights | null): boolean {
    return this.isAuthenticated() && org?.type === 'user' && String(org.id) === String(this.id)
  }

  isMemberOf(org?: OrgRights | null, team?: { id: Id } | null): boolean {
    return this.hasRights(org, team, 1, 'isMember')
  }

  isManagerOf(org?: OrgRights | null, team?: { id: Id } | null): boolean {
    return this.hasRights(org, team, 2, 'isManager')
  }

  /** Unlike the other tests, this one makes no exception for administrators of the product. */
  isAdminOf(org?: OrgRights | null): boolean {
    return this.isAuthenticated() && !!org && ((org.permission ?? 0) >= 3 || this.isSelfUserOrg(org))
  }

  isOwnerOf({ owner, team }: OwnedProject): boolean {
    if (!owner) return false
    return this.isSelfUserOrg(owner) || (owner.type === 'org' && this.isMemberOf(owner, team))
  }

  canCreateProjects(org?: OrgRights | null, team?: { id: Id } | null): boolean {
    return this.isManagerOf(org, team)
  }

  /** The little that messages carry of their author. A token that runs out takes nobody's name away. */
  embed(): Pick<SessionUser, 'id' | 'username' | 'display_name' | 'avatar'> {
    const { id, username, display_name, avatar } = this.deviceSession.lapsed?.author ?? this
    return { id, username, display_name, avatar }
  }

  /** Makes this a guest, of whom nothing else is known. */
  reset(): void {
    for (const key of Object.keys(this.record))
      delete (this as Partial<SessionUser>)[key as keyof SessionUser]
    this.record = {}
    this.apply({
      id: null,
      username: 'Guest',
      display_name: 'Guest',
      avatar: '/static/img/guest-avatar.png',
      app_params: {},
    })
    this.loaded = false
    this.preloaded = undefined
  }

  /** Takes over the given fields; the others stay as they are. */
  set(user: Partial<User>): void {
    const wasSignedIn = this.isAuthenticated()
    this.apply(user)
    this.loaded = true
    // The push token would open the user's channel to anyone who reads this copy.
    writeLocal(copyKey, { ...this.record, socketio_token: undefined })
    if (!wasSignedIn && this.isAuthenticated()) appEvents.emit('signedIn')
  }

  /** Settles when the user is known. `full` also asks for what only the account screen shows. */
  async load(refresh = false, full = false): Promise<void> {
    if (this.loaded && !refresh) return
    const preloaded = refresh || full ? undefined : this.preloaded
    const answer = preloaded ?? (this.connectivity.offline ? 'unreachable' : await this.ask(full))
    this.isUnanswered = answer === 'unreachable'
    if (answer === 'unreachable') {
      const copy = refresh || this.loaded ? null : this.copy()
      if (copy) this.set(copy)
    } else if (answer) {
      await session.during(this.deviceSession.admit(answer.id))
      this.set(answer)
    }
    this.firstLoad.settle()
  }

  /** Answers null when nobody is signed in. */
  private ask(full: boolean): Promise<User | null | 'unreachable'> {
    const action = full ? this.userService.get_full_info : this.userService.get_info
    return new Promise((resolve) => {
      void action().get<User>(resolve, ({ status }) => resolve(status === 401 ? null : 'unreachable'))
    })
  }

  private copy(): Partial<User> | null {
    const copy = readLocal<Partial<User>>(copyKey, {})
    return copy.id && this.deviceSession.belongsTo(copy.id) ? copy : null
  }

  private apply(user: Partial<SessionUser>): void {
    const known = user.avatar ? { ...user, avatar: this.baseUrl.absolute(user.avatar) } : user
    Object.assign(this.record, known)
    Object.assign(this, known)
    touch(this)
  }

  private hasRights(
    org: OrgRights | null | undefined,
    team: { id: Id } | null | undefined,
    permission: number,
    inTeam: 'isMember' | 'isManager',
  ): boolean {
    if (!this.isAuthenticated() || !org) return false
    if (this.is_morvane_admin || this.isSelfUserOrg(org) || (org.permission ?? 0) >= 3) return true
    const held = team && this.teamStore.tryGet(team.id)
    return held ? held[inTeam] : (org.permission ?? 0) >= permission
  }
}
