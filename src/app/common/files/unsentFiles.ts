import { del, delMany, set, values } from 'idb-keyval'
import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { session } from '@/store'
import { clearItems, deviceDatabase } from '../browser/deviceDatabase'
import { UUIDGenerator } from '../browser/UUIDGenerator'
import { quietly } from '../records/write'

declare module '@/app/main/session/otherTabs' {
  interface TabNews {
    /** It was sent or given up, or the tab that tells sees to it. */
    fileSettled: [id: string]
    /** A tab has taken up what the device keeps. */
    filesLoaded: []
  }
}

export interface UnsentFile {
  id: string
  /** Whose it is, on which server. */
  person: string
  /** The field that it is meant for: the card's id, and its own. */
  place: string
  file: File
  /** The id that the server gave to it. It may have reached the field. */
  uploaded?: number[]
}

/** One that was picked in a form. It is for the tab alone that knows its id. */
export interface PickedFile extends Pick<UnsentFile, 'id' | 'person' | 'file'> {
  pickedAt: number
}

export const database = deviceDatabase('UnsentFiles')
const known = shallowReactive(new Map<string, UnsentFile>())
/** The ids of those that this tab or another one is sending. */
const sending = shallowReactive(new Set<string>())
session.onEnd(() => {
  known.clear()
  sending.clear()
})

function keep(unsent: UnsentFile): void {
  known.set(unsent.id, unsent)
  void database((store) => set(unsent.id, unsent, store)).catch(console.warn)
}

/** After a day, the tab of a picked file won't come back. Answers all other files. */
export async function dropAbandoned(): Promise<UnsentFile[]> {
  const all = await database((store) => values<UnsentFile & Partial<PickedFile>>(store))
  const isOld = ({ pickedAt }: Partial<PickedFile>) => !!pickedAt && Date.now() - pickedAt > 864e5
  const old = all.filter(isOld).map(({ id }) => id)
  if (old.length) await database((store) => delMany(old, store))
  return all.filter((file) => !isOld(file))
}

/** Runs a task when no other tab is sending these files. On plain http, browsers have no locks. */
const inTurn = <T>(ids: string[], task: () => Promise<T>): Promise<T> =>
  globalThis.isSecureContext
    ? ids.reduce<() => Promise<T>>((inner, id) => async () => navigator.locks.request(id, inner), task)()
    : task()

/** This tab sees to those that it is sending. Where there are locks, they tell the others. */
const tellSending = (): void => {
  if (!globalThis.isSecureContext) for (const id of sending) services.otherTabs.tell('fileSettled', id)
}

const isOn = ({ attributes }: Card, { uploaded }: UnsentFile): boolean =>
  attributes.some(
    ({ type, value }) =>
      type === 'files' && (value as { id: number }[] | null)?.some(({ id }) => uploaded?.includes(id)),
  )

/** The page that sent it may have gone before the answer came. */
const hasArrived = async (unsent: UnsentFile): Promise<boolean> =>
  !!unsent.uploaded &&
  isOn(await quietly<Card>(services.cardsService.get_card(Number.parseInt(unsent.place)).get), unsent)

/** A slow server may still be putting it into its field. */
async function dropArrived(unsent: UnsentFile, pauses = [5000, 30_000]): Promise<void> {
  if (await hasArrived(unsent)) return unsentFiles.remove(unsent)
  const [pause, ...later] = pauses
  if (pause && unsent.uploaded)
    setTimeout(
      session.guard(() => followArrival(unsent, later)),
      pause,
    )
}
const followArrival = (unsent: UnsentFile, pauses?: number[]) =>
  void dropArrived(unsent, pauses).catch(console.warn)

/** Another tab is sending the file. If it fails, or ends, the device knows how far it has come. */
async function follow(id: string): Promise<void> {
  sending.add(id)
  await session.during(inTurn([id], async () => {}))
  sending.delete(id)
  known.delete(id)
  await unsentFiles.load()
}

/**
 * Files for the fields of cards, until they have arrived or are given up: a photo taken here exists nowhere else. The
 * device keeps them through a restart, if it can.
 */
export const unsentFiles = {
  all: (): UnsentFile[] => [...known.values()],

  /** Those whose upload has failed, or ended with its page. */
  failed: (): UnsentFile[] => unsentFiles.all().filter(({ id }) => !sending.has(id)),

  add(place: string, files: readonly File[]): UnsentFile[] {
    const { person } = services.deviceSession
    const added = files.map((file) => ({ id: UUIDGenerator.uuid4(), person, place, file }))
    added.forEach(keep)
    return added
  },

  /** Answers whether they have arrived, as `upload` does. It doesn't run when they had arrived before. */
  async send(files: readonly UnsentFile[], upload: () => Promise<boolean>): Promise<boolean> {
    const ids = files.map(({ id }) => id)
    for (const id of ids) sending.add(id)
    tellSending()
    let off!: () => void
    // Nobody hears the answer then.
    const ended = new Promise<boolean>((resolve) => (off = session.onEnd(() => resolve(false))))
    try {
      return await inTurn(ids, async () => {
        if (!ids.some((id) => known.has(id))) return true
        const isStored = (await hasArrived(files[0])) || (await Promise.race([upload(), ended]))
        if (isStored) await Promise.all(files.map((file) => unsentFiles.remove(file)))
        return isStored
      })
    } finally {
      off()
      for (const id of ids) sending.delete(id)
    }
  },

  /** The server has them, in this order, but not yet in their field. Without ids, the next try uploads them anew. */
  noteUploaded(files: readonly File[], ids: number[] = []): void {
    for (const unsent of unsentFiles.all()) {
      const at = files.indexOf(unsent.file)
      if (at >= 0) keep({ ...unsent, uploaded: ids.slice(at, at + 1) })
    }
  },

  /** The ids that an earlier try has got for all of these files. */
  uploaded(files: readonly File[]): number[] | undefined {
    const ids = files.flatMap(
      (file) => unsentFiles.all().find((unsent) => unsent.file === file)?.uploaded ?? [],
    )
    return ids.length === files.length ? ids : undefined
  },

  async remove({ id }: UnsentFile): Promise<void> {
    known.delete(id)
    services.otherTabs.tell('fileSettled', id)
    await database((store) => del(id, store)).catch(console.warn)
  },

  followOtherTabs(): void {
    const { cardStore, otherTabs } = services
    otherTabs.on('fileSettled', (id) => void known.delete(id))
    otherTabs.on('filesLoaded', tellSending)
    // Another tab may have sent it, or a page that has gone since.
    cardStore.on(['inserted', 'updated'], (card) => {
      for (const unsent of known.values())
        if (Number.parseInt(unsent.place) === card.id && isOn(card, unsent)) void unsentFiles.remove(unsent)
    })
  },

  /** Takes up what was left by earlier runs, and what other tabs have. */
  async load(): Promise<void> {
    const { person } = services.deviceSession
    const all = await session.during(dropAbandoned().catch(() => []))
    const { held } = globalThis.isSecureContext ? await session.during(navigator.locks.query()) : {}
    for (const unsent of all) {
      const { id } = unsent
      if (unsent.person !== person || !unsent.place || known.has(id)) continue
      known.set(id, unsent)
      if (held?.some(({ name }) => name === id)) void follow(id)
      else followArrival(unsent)
    }
    services.otherTabs.tell('filesLoaded')
  },

  /** Removes all from the device, or all but those of one person. */
  clear: (spared?: string): Promise<void> =>
    database((store) => clearItems(store, spared)).catch(console.warn),
}
