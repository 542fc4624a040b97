/*
 * Sets up one card for a text editor in the gallery and replaces the services that would send its
 * files to a server. Both ways to attach a file, the upload service and the card action, go
 * through the same simulated upload, whose outcome depends on the connection switch. The stores
 * have to be filled before the card and the members are put into them.
 */
import { makeCard } from '@/app/card/store/fixtures'
import type { EditorData } from '@/app/common/rich-text'
import '@/app/common/withCards'
import { replaceService, services } from '@/app/registry'
import { ApiFailure, type HttpOptions, type OnFailure } from '@/services/apiTypes'
import type { Card, StoredFile } from '@/services/records'
import { delay } from '@/store/delay'
import { connected } from '../connection'
import { fillStores, people } from './cards'

/** Takes a second, and fails while the gallery is disconnected. */
async function store(file: File, onProgress?: (percent: number) => void): Promise<StoredFile | undefined> {
  // Eleven steps, from 0 to 100 percent, with a tenth of a second after each.
  for (let percent = 0; percent <= 100; percent += 10) {
    onProgress?.(percent)
    await delay(100)
  }
  const { name, type } = file
  // Read after the wait, so disconnecting during an upload makes that upload fail too. The failure
  // is an undefined result, not a rejection.
  if (connected.value)
    return { id: Date.now(), name, mimetype: type, isImage: true, url: URL.createObjectURL(file) }
}

/** A card in a workspace with members, and what stands for the server while a text of it is written. */
export function cardToWriteOn(): EditorData {
  fillStores()
  const { cardStore, projectMemberStore } = services
  const card = cardStore.upsert(makeCard(900, { title: 'Spring catalogue' }))
  const roles = ['Designer', 'Shop Manager'].map((name, id) => ({ id, name }))
  // Roles alternate: the first person is a Designer, the second a Shop Manager, the third a
  // Designer again.
  const members = people.map((user, index) => ({ id: user.id, user, role: roles[index % 2] }))
  projectMemberStore.enableLocalStorage = false
  replaceService('projectMemberStoreLoader', {
    loadForProject: (id) => Promise.resolve(projectMemberStore.upsertManyForProject({ id }, members)),
  })

  // Of the files handed over, just the first is stored.
  const prepare = ({ files: [file] }: { files: File[] }) => ({
    async post(_done: null, failed: OnFailure, { onProgress }: HttpOptions) {
      const stored = await store(file, onProgress)
      return stored ? { data: [stored] } : void failed(new ApiFailure(0, {}))
    },
  })
  replaceService('project_filesService', { upload_file: { prepare } as never })
  replaceService('cardActions', {
    appendFilesAttribute(card: Card, field, [file], done, onProgress, failed) {
      void store(file, onProgress).then((stored) => {
        if (!stored) return failed?.()
        // Read once the upload is through, since the new entry replaces the card's whole list of
        // attributes and has to carry the earlier files along.
        const before = (card.attributes[0]?.value ?? []) as StoredFile[]
        const entry = {
          id: field as number,
          name: 'Files',
          type: 'files',
          value: [...before, stored],
        } as const
        cardStore.update(card, { attributes: [entry] })
        done?.(entry)
      })
    },
  })
  return { project_id: card.project_id, card_id: card.id }
}
