import { del, set, values } from 'idb-keyval'
import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import { session } from '@/store'
import { clearItems, deviceDatabase } from '../browser/deviceDatabase'
import { UUIDGenerator } from '../browser/UUIDGenerator'

declare module '@/app/main/session/otherTabs' {
  interface TabNews {
    /** It was sent or given up. */
    fileSettled: [id: string]
  }
}

export interface UnsentFile {
  id: string
  /** Whose it is, on which server. */
  person: string
  /** The field that it was meant for. */
  place: string
  file: File
}

const database = deviceDatabase('UnsentFiles')
const known = shallowReactive(new Map<string, UnsentFile>())
session.onEnd(() => known.clear())

/**
 * Files whose upload has failed, until they are sent or given up: a photo taken here exists nowhere else. The device
 * keeps them through a restart, if it can.
 */
export const unsentFiles = {
  all: (): UnsentFile[] => [...known.values()],

  of: (place?: string): UnsentFile[] => unsentFiles.all().filter((unsent) => unsent.place === place),

  add(place: string, files: readonly File[]): void {
    const { person } = services.deviceSession
    for (const file of files) {
      const unsent = { id: UUIDGenerator.uuid4(), person, place, file }
      known.set(unsent.id, unsent)
      void database((store) => set(unsent.id, unsent, store)).catch(console.warn)
    }
  },

  remove({ id }: UnsentFile): void {
    known.delete(id)
    void database((store) => del(id, store)).catch(console.warn)
    services.otherTabs.tell('fileSettled', id)
  },

  followOtherTabs: () => services.otherTabs.on('fileSettled', (id) => void known.delete(id)),

  /** Takes up what was left by other tabs and earlier runs. */
  async load(): Promise<void> {
    const { person } = services.deviceSession
    const all = await session.during(database((store) => values<UnsentFile>(store)).catch(() => []))
    for (const unsent of all) if (unsent.person === person) known.set(unsent.id, unsent)
  },

  /** Removes all from the device, or all but those of one person. */
  clear: (spared?: string): Promise<void> =>
    database((store) => clearItems(store, spared)).catch(console.warn),
}
