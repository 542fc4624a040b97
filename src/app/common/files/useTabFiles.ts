import { del, get, set } from 'idb-keyval'
import { services } from '@/app/registry'
import { session } from '@/store'
import { dropTabCopy, hasTabCopy, useTabCopy } from '../browser/useTabCopy'
import { UUIDGenerator } from '../browser/UUIDGenerator'
import { database, dropAbandoned, type PickedFile } from './unsentFiles'

declare module '@/app/main/session/otherTabs' {
  interface TabNews {
    /** A tab has no more use for a file that was picked in a form. */
    pickedFileDropped: [id: string]
  }
}

/** The ids under which the device holds the files of this page. */
const ids = new Map<File, string>()
session.onEnd(() => [...ids.keys()].forEach(drop))

function keep(file: File, id = UUIDGenerator.uuid4()): string {
  ids.set(file, id)
  const picked: PickedFile = { id, person: services.deviceSession.person, file, pickedAt: Date.now() }
  void database((store) => set(id, picked, store)).catch(console.warn)
  return id
}

function drop(file: File): void {
  remove(ids.get(file)!)
  ids.delete(file)
}

function remove(id: string): void {
  const tell = () => services.otherTabs.tell('pickedFileDropped', id)
  database((store) => del(id, store)).then(tell, console.warn)
}

/** By field. */
type KeptFiles = [field: number, id: string][]

export const hasTabFiles = (name: string): boolean => hasTabCopy(`files-${name}`)

/** For files that are given up without their form. */
export const dropTabFiles = (name: string): void =>
  dropTabCopy<KeptFiles>(`files-${name}`)?.forEach(([, id]) => remove(id))

/** A duplicated tab goes by the same ids, and still needs its files. */
const keepShared = (dropped: string): void => {
  for (const [file, id] of ids) if (id === dropped) keep(file, id)
}
let isFollowing = false

/**
 * Takes the files that `picked` answers, each with its field, through a reload, as `useTabCopy` does with what is typed:
 * a photo taken here exists nowhere else. `add` gets them back. What isn't picked any more leaves the device.
 */
export function useTabFiles(
  name: string,
  picked: () => [field: number, file: File][],
  add: (field: number, file: File) => void,
): void {
  let held: File[] = []
  const kept = useTabCopy<KeptFiles>(`files-${name}`, () => {
    const now = picked()
    const files = now.map(([, file]) => file)
    held.filter((file) => !files.includes(file)).forEach(drop)
    held = files
    return now.length ? now.map(([field, file]) => [field, ids.get(file) ?? keep(file)]) : undefined
  })
  if (!isFollowing) services.otherTabs.on('pickedFileDropped', keepShared)
  isFollowing = true
  void dropAbandoned().catch(console.warn)
  if (!kept || picked().length) return
  for (const [field, id] of kept) {
    const giveBack = session.guard((found?: PickedFile) => {
      if (!found) return
      // The page may have it already, from a form that came and went.
      const [file] = [...ids].find(([, held]) => held === id) ?? [found.file]
      ids.set(file, id)
      add(field, file)
    })
    database((store) => get<PickedFile>(id, store)).then(giveBack, console.warn)
  }
}
