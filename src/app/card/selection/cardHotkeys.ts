/*
 * Builds the keys that complete, rename, archive and delete the selected card. CardsSelector binds
 * the list once for a screen and gives each callback the card and its selector. The callback puts
 * the card through `allows` before anything happens, then calls a service or broadcasts on the
 * selector's screen. After completing, archiving or deleting, `goOn` lets the focus go on in the
 * list.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, Project } from '@/services/records'
import { lossBelow } from '../menus/lossBelow'
import type { CardHotkey, CardSelector } from './CardSelector'

declare module '@/app/registry' {
  interface Services {
    cardHotkeyCombos: typeof cardHotkeyCombos
  }
}

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To the screen with the selected card. */
    'hotkeys:rename': [card: Card]
  }
}

/** Boards are left alone. A card that nobody has saved yet can be renamed, which waits for it. */
function allows(card: Card, ask: (project: Project) => boolean, isRename = false): boolean {
  const { connectivity, projectStore } = services
  const project = projectStore.tryGetForCard(card)
  // A card with `_temp` set passes for a rename alone.
  const isReady = isRename || !card._temp
  // `ask` comes last, so it gets a project that exists.
  return !connectivity.offline && isReady && card.parent_id !== null && !!project && ask(project)
}

/** What keys do to the selected card, where the user may do it. */
function cardHotkeys(): CardHotkey[] {
  const { cardActions, rolePermissions, swalService } = services
  const isLive = ({ is_archived, is_parent_archived }: Card) => !is_archived && !is_parent_archived
  // Takes the card now and the project later, when `allows` has found it.
  const mayEdit = (card: Card) => (project: Project) =>
    isLive(card) && rolePermissions.isAllowedInProject(project, 'card', 'EDIT', card.id)

  // Restoring happens at once, archiving only after a confirmation.
  function toggleArchive(card: Card, selector: CardSelector): void {
    if (card.is_archived) cardActions.restore(card)
    else
      void swalService.confirmDelete(_('Are you sure you want to archive?'), () => {
        cardActions.archive(card)
        selector.goOn()
      })
  }

  return [
    {
      combo: 'x',
      description: () => `${_('Mark as completed')} / ${_('Re-open card')}`,
      callback(card, selector) {
        if (!allows(card, mayEdit(card))) return
        // Must come before the change: it notes page and row while the card still stands there. If
        // the first card of [a, b] moves away, row 0 then leads to b.
        selector.stay()
        cardActions.toggleMarkAsCompleted(card, () => selector.goOn())
      },
    },
    {
      combo: 'r',
      description: () => _('Rename'),
      callback: (card, { screen }) =>
        allows(card, mayEdit(card), true) && screen.broadcast('hotkeys:rename', card),
    },
    {
      combo: 'e',
      description: () => _('Toggle archive'),
      // Doesn't ask `isLive`, since the same key has to restore an archived card.
      callback: (card, selector) =>
        allows(card, (project) => !project.is_template && rolePermissions.canArchiveCard(project, card.id)) &&
        toggleArchive(card, selector),
    },
    {
      combo: '#',
      description: () => _('Delete'),
      async callback(card, selector) {
        if (!allows(card, (project) => rolePermissions.canDeleteCard(project, card.id))) return
        // With no loss to report, `trim` cuts the blank line left after the title.
        const text = [card.title, await lossBelow([card])].join('\n\n').trim()
        void swalService.confirmDelete(_('Are you sure you want to delete?'), text, () =>
          cardActions.delete(card, () => selector.goOn()),
        )
      },
    },
  ]
}

export const cardHotkeyCombos = new ExtensionList(cardHotkeys)
