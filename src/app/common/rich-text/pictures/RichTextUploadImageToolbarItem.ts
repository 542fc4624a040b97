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
  /** The menu closes because its picture is in the text. */
  let goesOn = false
  /** Failures that the user has not read yet. */
  let untold = 0

  const nextFailed = () => [...picked].find(([, state]) => state === 'failed')?.[0]

  /** The menu begins with what has failed. Closing it gives nothing of that up. */
  function ask(): void {
    if (!opening && !untold && nextFailed()) menu.forceOpen = true
  }

  async function offerAgain(file: File, told: Promise<unknown>): Promise<void> {
    if (picked.has(file)) picked.set(file, 'failed')
    untold++
    await told
    untold--
    ask()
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
        const picture = await uploadPicture(card, file, offerAgain)
        if (!picture) return
        whenNobodyTypes(() => {
          if (!view.isDestroyed && picked.delete(file)) addPicture(view, picture)
        })
      }
      // A reload has kept it from the text.
      const goOn = (file: File) => {
        if (picked.has(file)) return
        picked.set(file, 'sending')
        services.connectivity.once(screen, () => void send(file))
      }
      const files = () => [...picked.keys()].map((file): [number, File] => [0, file])
      useTabFiles(nameOfText(data), files, (_field, file) => goOn(file))
    },
    getMenu(view, item) {
      const own = (opening = {})
      return insertImageMenu({
        card,
        pasted: pasted ?? nextFailed(),
        picked,
        insert(picture, file) {
          // It goes into the text when that is written on.
          if (view.isDestroyed) return
          if (file) picked.delete(file)
          insertPicture(view, picture)
          if (opening !== own) return
          goesOn = true
          item.close()
        },
        failed: offerAgain,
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
      if (item.forceOpen && !view.isDestroyed) view.focus()
      pasted = undefined
      for (const [file, state] of picked) if (state === 'chosen') picked.delete(file)
      item.forceOpen = false
      if (goesOn) void nextTick(ask)
      goesOn = false
    },
  })
}
