import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { useTabFiles } from '../../files/useTabFiles'
import { _ } from '../../translation'
import { RichTextMenuItem, type MenuItemContext } from '../toolbar/RichTextMenuItem'
import type { EditorData, ToolbarItem } from '../types'
import { insertImageMenu, type PickedFiles } from './insertImageMenu'
import { getPastedImage } from './pasteImage'
import { insertPicture } from './uploadingImage'

/** "Insert image": opens by itself for a picture that is pasted or dropped, or that a reload kept from the text. */
export function RichTextUploadImageToolbarItem(_screen: Screen, data: EditorData): ToolbarItem {
  const { card_id, attribute_id, comment_id } = data
  const card = (card_id != null && services.cardStore.tryGet(card_id)) || undefined
  let pasted: File | undefined
  const picked: PickedFiles = shallowReactive(new Map())

  function offer(file: File, item: MenuItemContext): void {
    pasted = file
    item.forceOpen = true
  }

  return RichTextMenuItem({
    title: _('Insert image'),
    icon: 'image',
    dropConfig: { classes: 'drop-theme-menu drop-theme-arrow insert-image-drop mod-tall' },
    setup(item) {
      if (!card) return
      const name = ['text', card.id, attribute_id, comment_id].join('-')
      const files = () => [...picked.keys()].map((file): [number, File] => [0, file])
      useTabFiles(name, files, (_field, file) => offer(file, item))
    },
    getMenu: (view, item) =>
      insertImageMenu({
        card,
        pasted,
        picked,
        insert(picture, file) {
          // It is offered when the text is written on.
          if (view.isDestroyed) return
          if (file) picked.delete(file)
          insertPicture(view, picture)
          item.close()
        },
      }),
    update(state, _view, item) {
      const image = getPastedImage(state)
      if (image) offer(image, item)
    },
    onDropClosed(view, item) {
      if (pasted && !view.isDestroyed) view.focus()
      pasted = undefined
      for (const [file, isSending] of picked) if (!isSending) picked.delete(file)
      item.forceOpen = false
    },
  })
}
