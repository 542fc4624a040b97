import { h, nextTick, shallowRef, type VNode } from 'vue'
import { offerTextOfCard } from '@/app/common/text/offerTypedText'
import { alerting, type OnRefused } from '@/app/common/records/write'
import { TextComposer, type ComposerChanges } from '@/app/common/text'
import { askWhoseText } from '@/app/common/text/composing/whoseText'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

interface TitlePlace {
  card: () => Card
  /** How this place differs from the others. */
  options?: ComposerChanges
  /** Gets the focus back, so that keys don't go to an editor that is gone. */
  home?: () => HTMLElement | null
  /** Brings the card up to date before it is renamed. Then a title that the user has never seen is not replaced unasked. */
  refresh?: (card: Card) => Promise<unknown>
}

/** Renames a card in its place: on a tile, in a row, or where it is open. */
export function useTitleEditor({ card, options: own, home, refresh }: TitlePlace) {
  const isEditing = shallowRef(false)
  /** What the user has typed, until the server has answered. */
  const pending = shallowRef<string>()
  const known = new Set<string>()
  const shown = () => pending.value ?? card().title
  let origin: string

  /** Whose title stays. */
  async function settle(renamed: Card, text: string) {
    await refresh?.(renamed)
    const { title } = renamed
    return known.has(title) ? 'mine' : askWhoseText(text, title, { canEdit: false })
  }

  const options = (): ComposerChanges => ({
    uuid: `card-title-${card().id}`,
    saveBtn: false,
    cancelBtn: false,
    rows: 1,
    saveOn: { tab: true },
    hideOn: { save: true },
    resetOn: { save: false },
    ...own,
    saveChange(_event, text, done, refused) {
      if (![origin, shown()].includes(text)) {
        const renamed = card()
        pending.value = text
        known.add(text)
        const settled = () => {
          const isNewest = pending.value === text
          if (isNewest) pending.value = undefined
          return isNewest
        }
        const giveBack: OnRefused = (failure) => {
          const isNewest = settled()
          if (failure?.status === 410) return void (isNewest && offerTextOfCard(text))
          alerting()(failure)
          refused()
        }
        const send = () => services.cardActions.update(renamed, { title: text }, settled, giveBack)
        if (!refresh) send()
        else
          void settle(renamed, text).then(
            (choice) => {
              if (pending.value !== text) return
              if (choice === 'mine') send()
              else if (choice === 'theirs') settled()
              else giveBack()
            },
            () => giveBack(),
          )
      }
      done()
    },
  })
  let opened: ComposerChanges

  function edit(): void {
    if (!isEditing.value) {
      opened = options()
      origin = shown()
      known.add(card().title)
    }
    isEditing.value = true
  }

  async function follow(isOpen: boolean): Promise<void> {
    isEditing.value = isOpen
    if (isOpen) return
    await nextTick()
    if (document.activeElement === document.body) home?.()?.focus({ preventScroll: true })
  }

  function draw(): VNode | undefined {
    if (!isEditing.value) return
    return h(TextComposer, {
      options: opened,
      initValue: shown(),
      label: _('Title'),
      focused: true,
      'onUpdate:focused': follow,
    })
  }

  return { isEditing, pending, draw, edit }
}

export type TitleEditor = ReturnType<typeof useTitleEditor>
