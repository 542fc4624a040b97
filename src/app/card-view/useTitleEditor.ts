import { h, nextTick, shallowRef, type VNode } from 'vue'
import { pendingTitle, showPendingTitle, shownTitle } from '@/app/card/pendingTitles'
import { offerDraft, offerTextOfCard } from '@/app/common/text/offerTypedText'
import { alerting, type OnRefused } from '@/app/common/records/write'
import { countAsWriting } from '@/app/common/records/underWay'
import { TextComposer, type ComposerChanges } from '@/app/common/text'
import { unsavedTexts } from '@/app/common/text/composing/unsavedTexts'
import { askWhoseText } from '@/app/common/text/composing/whoseText'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card } from '@/services/records'

interface TitlePlace {
  card: () => Card
  /** How this place differs from the others. */
  options?: ComposerChanges
  /** Gets the focus back, so that keys don't go to an editor that is gone. */
  home?: () => HTMLElement | null
  /** The place goes while the user is writing there. */
  lost?: () => void
}

/** What is typed for a new card stays with it when it gets its id. */
const names = new WeakMap<Card, string>()
function nameOf(card: Card): string {
  const name = names.get(card) ?? `card-title-${card.id}`
  if (card._temp) names.set(card, name)
  return name
}

/** The titles that the user has seen or written since none of them was on its way to the server. */
const seen = new WeakMap<Card, Set<string>>()
function note(card: Card, title: string): void {
  seen.set(card, (seen.get(card) ?? new Set()).add(title))
}

/** For a title whose place has gone. A card that is still somewhere keeps it, for whoever renames it next. */
export function offerTitle(card: Card): void {
  const text = unsavedTexts.get(nameOf(card))
  if (!text) return
  if (services.cardStore.exists(card.id)) return offerDraft(text)
  unsavedTexts.delete(nameOf(card))
  void services.cardWriter.hasMoved(card).then((hasMoved) => offerTextOfCard(text, hasMoved))
}

/** Renames a card in its place: on a tile, in a row, or where it is open. */
export function useTitleEditor({ card, options: own, home, lost }: TitlePlace) {
  const isEditing = shallowRef(false)
  const shown = () => shownTitle(card())
  let origin: string

  /** Whose title stays: one that the user has never seen is not replaced unasked. */
  async function choose(renamed: Card, text: string, isNewest: () => boolean) {
    const { cardWriter, storePushUpdater } = services
    if (!renamed._temp && !storePushUpdater.isUpToDate(renamed)) await cardWriter.refresh(renamed)
    const { title } = services.cardStore.tryGet(renamed.id) ?? renamed
    const isKnown = seen.get(renamed)?.has(title) || !isNewest()
    return isKnown ? 'mine' : askWhoseText(text, title, { canEdit: false })
  }

  const options = (): ComposerChanges => ({
    uuid: nameOf(card()),
    saveBtn: false,
    cancelBtn: false,
    rows: 1,
    saveOn: { tab: true },
    hideOn: { save: true },
    resetOn: { save: false },
    ...own,
    saveChange(_event, entered, done, refused) {
      const text = entered.trim()
      if (![origin, shown()].includes(text)) {
        const renamed = card()
        const { isNewest, drop } = showPendingTitle(renamed, text)
        note(renamed, text)
        const giveBack: OnRefused = (failure) => {
          const wasNewest = drop()
          // Its card was deleted, or the server has refused to make it.
          if (failure ? failure.status === 410 : renamed._temp)
            return void (wasNewest && offerTextOfCard(text))
          alerting()(failure)
          refused()
        }
        const send = () => services.cardActions.update(renamed, { title: text }, drop, giveBack)
        const choosing = choose(renamed, text, isNewest).then(
          (choice) => {
            if (!isNewest()) return
            if (choice === 'mine') send()
            else if (choice === 'theirs') drop()
            else giveBack()
          },
          // What has become of a card that is gone comes out there.
          (failure: ApiFailure) => (failure.status === 404 ? send() : giveBack(failure)),
        )
        countAsWriting(choosing)
      }
      done()
    },
  })
  let opened: ComposerChanges

  function edit(): void {
    if (!isEditing.value) {
      opened = options()
      origin = shown()
      // A text that was given up comes back over a title that may be new to its writer.
      if (!hasUnsaved() || !seen.has(card())) {
        if (pendingTitle(card()) === undefined) seen.delete(card())
        for (const title of [card().title, origin]) note(card(), title)
      }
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
      onVnodeBeforeUnmount: () => isEditing.value && lost?.(),
    })
  }

  const hasUnsaved = () => !isEditing.value && !!unsavedTexts.get(nameOf(card()))
  const discard = () => void unsavedTexts.delete(nameOf(card()))

  return { isEditing, shown, draw, edit, hasUnsaved, discard }
}

export type TitleEditor = ReturnType<typeof useTitleEditor>
