import { nextTick } from 'vue'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { useTabFiles } from '../../files/useTabFiles'
import { whenNobodyTypes } from '../../layers/typing'
import { _ } from '../../translation'
import { RichTextMenuItem, type MenuItemContext } from '../toolbar/RichTextMenuItem'
import type { EditorData, ToolbarItem } from '../types'
import { insertImageMenu, uploadPicture } from './insertImageMenu'
import { getPastedImage } from './pasteImage'
import { nameOfText, pickedFor } from './pickedPictures'
import { addPicture, insertPicture } from './uploadingImage'

/** "Insert image": opens by itself for a picture that is pasted or dropped. */
export function RichTextUploadImageToolbarItem(screen: Screen, data: EditorData): ToolbarItem {
  const { card_id } = data
  const card = (card_id != null && services.cardStore.tryGet(card_id)) || undefined
  let pasted: File | undefined
  const picked = pickedFor(data)
  /** An editor that begins anew makes another one. */
  let menu: MenuItemContext
  /** Stands for the menu while it is open. */
  let opening: object | undefined
  /** Their upload has failed: the menu asks what becomes of each. */
  const failed: File[] = []

  function askNext(): void {
    const file = opening ? undefined : failed.shift()
    if (!file) return
    if (!picked.has(file)) return askNext()
    picked.set(file, false)
    pasted = file
    menu.forceOpen = true
  }

  function offerAgain(file: File): void {
    if (!picked.has(file)) return
    // Until it is asked about, an open menu that closes leaves it.
    picked.set(file, true)
    failed.push(file)
    askNext()
  }

  return RichTextMenuItem({
    title: _('Insert image'),
    icon: 'image',
    dropConfig: { classes: 'drop-theme-menu drop-theme-arrow insert-image-drop mod-tall' },
    setup(view, item) {
      menu = item
      opening = undefined
      if (!card) return
      const send = async (file: File) => {
        const picture = await uploadPicture(card, file, () => offerAgain(file))
        if (!picture) return
        whenNobodyTypes(() => {
          if (!view.isDestroyed && picked.delete(file)) addPicture(view, picture)
        })
      }
      // A reload has kept it from the text.
      const goOn = (file: File) => {
        if (picked.has(file)) return
        picked.set(file, true)
        services.connectivity.once(screen, () => void send(file))
      }
      const files = () => [...picked.keys()].map((file): [number, File] => [0, file])
      useTabFiles(nameOfText(data), files, (_field, file) => goOn(file))
    },
    getMenu(view, item) {
      const own = (opening = {})
      return insertImageMenu({
        card,
        pasted,
        picked,
        insert(picture, file) {
          // It goes into the text when that is written on.
          if (view.isDestroyed) return
          if (file) picked.delete(file)
          insertPicture(view, picture)
          item.close()
        },
        failed: (file) => opening === own || offerAgain(file),
      })
    },
    update(state, _view, item) {
      const image = getPastedImage(state)
      if (!image) return
      pasted = image
      item.forceOpen = true
    },
    onDropClosed(view, item) {
      opening = undefined
      if (pasted && !view.isDestroyed) view.focus()
      pasted = undefined
      for (const [file, isSending] of picked) if (!isSending) picked.delete(file)
      item.forceOpen = false
      void nextTick(askNext)
    },
  })
}
