import { appEvents } from '@/app/common/appEvents'
import { readLocal, removeLocal, writeLocal } from '@/app/common/browser/localValue'
import { live, touch } from '@/app/live'
import { Injectable, type Services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    projectOfflineAvailability: ProjectOfflineAvailability
  }
}

type ProjectRef = { id: number }
/** When each workspace was last loaded as a whole, in Unix seconds. */
type Marks = Record<string, number>

const key = 'offlineProjects'
/** The ids of all workspaces that ever had a mark: their cards stay on the device when it runs out. */
const storedKey = 'storedProjects'
const now = () => Math.floor(Date.now() / 1000)

/** Knows which workspaces can be opened without a connection. Components that ask are drawn again at changes. */
export class ProjectOfflineAvailability extends Injectable('connectivity') {
  /** Seconds for which a workspace counts as available. */
  readonly ttl = 86_400

  /** Without a connection nothing is marked, unless by `force`: who knows whether the load got to its end. */
  setAvailability({ id }: ProjectRef, available = true, force = false): void {
    if (this.connectivity.offline && !force) return
    const { [id]: _, ...others } = this.marks
    writeLocal(storedKey, [...this.stored.filter((other) => other !== id), ...(available ? [id] : [])])
    this.write(available ? { ...others, [id]: now() } : others)
  }

  /** Without a connection no workspace loses its mark, however old. */
  clearExpired(force = false): void {
    if (this.connectivity.offline && !force) return
    const oldest = now() - this.ttl
    const marks = Object.entries(this.marks)
    const fresh = marks.filter(([, time]) => time >= oldest)
    if (fresh.length < marks.length) this.write(Object.fromEntries(fresh))
  }

  clearAll(): void {
    removeLocal(key)
    removeLocal(storedKey)
    touch(this)
  }

  isAvailable({ id }: ProjectRef): boolean {
    return String(id) in live(this).marks
  }

  isAccessible(project: ProjectRef): boolean {
    return !this.connectivity.offline || this.isAvailable(project) || this.stored.includes(project.id)
  }

  private get stored(): number[] {
    return readLocal<number[]>(storedKey, [])
  }

  private get marks(): Marks {
    return readLocal<Marks>(key, {})
  }

  private write(marks: Marks): void {
    writeLocal(key, marks)
    touch(this)
  }
}

export function expireOfflineProjects({ projectOfflineAvailability }: Services): void {
  const clear = () => projectOfflineAvailability.clearExpired()
  clear()
  setInterval(clear, 300_000)
  appEvents.on('connectivityChanged', clear)
}
