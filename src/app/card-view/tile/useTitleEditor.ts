/*
 * Lets a card's title be edited where it stands. `edit` opens the composer that `draw` renders;
 * saving puts the text in `pending` and sends it, and the server's answer, good or bad, clears
 * `pending` again.
 */
import { h, ref, shallowRef, type VNode } from 'vue'
import { alerting } from '@/app/common/records/write'
import { TextComposer, type ComposerChanges } from '@/app/common/text'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

/** Renames a card in its place. */
export function useTitleEditor(props: { card: Card; templateType?: string | null }) {
  const isEditing = ref(false)
  /** What the user has typed, until the server has answered. */
  const pending = shallowRef<string>()

  const options: ComposerChanges = {
    uuid: `card-title-${props.card.id}`,
    saveBtn: false,
    cancelBtn: false,
    rows: 1,
    inputType: props.templateType === 'timeline' ? 'input' : 'textarea',
    saveOn: { tab: true },
    hideOn: { save: true },
    resetOn: { save: false },
    // Unchanged text sends no request. On refusal `pending` is cleared first, then the composer
    // hears of it through `refused`.
    saveChange(_event, text, done, refused) {
      const { card } = props
      if (text !== card.title) {
        pending.value = text
        const settled = () => (pending.value = undefined)
        services.cardActions.update(
          card,
          { title: text },
          settled,
          alerting(() => {
            settled()
            refused()
          }),
        )
      }
      // Called without waiting for the server, also when nothing changed; `pending` holds the new
      // title in the meantime.
      done()
    },
  }

  // Draws nothing until `edit` is called. The composer reports through `update:focused` when it
  // loses the focus, which takes it away again.
  function draw(): VNode | undefined {
    if (!isEditing.value) return
    return h(TextComposer, {
      options,
      initValue: props.card.title,
      label: _('Title'),
      focused: true,
      'onUpdate:focused': (isOpen: boolean) => (isEditing.value = isOpen),
    })
  }

  return { isEditing, pending, draw, edit: () => void (isEditing.value = true) }
}
