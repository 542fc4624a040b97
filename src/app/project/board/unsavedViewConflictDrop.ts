/*
 * Opens a menu with two ways to go on when a change of mode would cost the user a draft: switch at
 * once, or save the draft as a view first. Both end in the same guarded `proceed`, so the caller's
 * switch waits for an answer. Without one, nothing here touches the draft or the mode.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { inSentence } from '@/app/common/text/inSentence'
import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { Injectable } from '@/app/registry'
import type { View } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    unsavedViewConflictDrop: UnsavedViewConflictDrop
  }
}

/** Asks what becomes of an unsaved view before another mode takes its place. */
export class UnsavedViewConflictDrop extends Injectable('boardContext', 'menuDropdown', 'viewActions') {
  toggle(newMode: ViewModeDescriptor, draft: View, proceed: () => void): void {
    const { boardContext } = this
    const { screen } = boardContext.top()
    // One more than the views in the store: with 3 of them the draft is saved as "View 4".
    const number = boardContext.getViewStore().count() + 1
    const switchMode = boardContext.guard(proceed)
    // The switch waits for the save. If that is rejected, `switchMode` does not run and the draft
    // is not replaced.
    const saveAndSwitch = () =>
      void this.viewActions.createFromLocalView(_('View {number}', { number }), draft).then(switchMode)
    const items: MenuItemSpec[] = [
      { label: _('Overwrite your unsaved changes'), icon: 'chevron-right', action: switchMode },
      {
        label: _('Save your changes and create a new temporary {mode} view', {
          mode: inSentence(newMode.title),
        }),
        icon: 'chevron-right',
        offline: false,
        action: saveAndSwitch,
      },
    ]
    const title = _('You are about to overwrite your unsaved view. You will loose all your changes.')
    this.menuDropdown.open(document.body, { config: items, options: { title } }, screen, {
      classes: 'drop-theme-menu drop-theme-arrow drop-theme-alert',
      // A click beside it is no answer.
      openOn: null,
      attachOptions: {
        attachment: 'middle right',
        targetAttachment: 'middle right',
        offset: '0 19px',
        constraints: [{ to: 'window', pin: true }],
      },
    })
  }
}
