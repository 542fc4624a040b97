import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { _ } from '../../translation'
import { RichTextMenuItem } from '../toolbar/RichTextMenuItem'
import type { EditorData, ToolbarItem } from '../types'
import { insertImageMenu } from './insertImageMenu'
import { getPastedImage } from './pasteImage'
import { insertPicture } from './uploadingImage'

/** "Insert image": opens by itself for a picture that is pasted or dropped. */
export function RichTextUploadImageToolbarItem(_screen: Screen, { card_id }: EditorData): ToolbarItem {
  const card = (card_id != null && services.cardStore.tryGet(card_id)) || undefined
  let pasted: File | undefined

  return RichTextMenuItem({
    title: _('Insert image'),
    icon: 'image',
    dropConfig: { classes: 'drop-theme-menu drop-theme-arrow insert-image-drop mod-tall' },
    getMenu: (view, item) =>
      insertImageMenu({
        card,
        pasted,
        insert(picture) {
          insertPicture(view, picture)
          item.close()
        },
      }),
    update(state, _view, item) {
      const image = getPastedImage(state)
      if (!image) return
      pasted = image
      item.forceOpen = true
    },
    onDropClosed(view, item) {
      if (pasted && !view.isDestroyed) view.focus()
      pasted = undefined
      item.forceOpen = false
    },
  })
}
