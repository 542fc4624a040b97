/*
 * Builds the menus for the tabs of a card: one puts a tab into a section, the other acts on a
 * single tab. The items hold no state of their own. Changes to the layout go through the shared
 * panels object, while the options of a tab switch themselves and are then announced on the
 * screen.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { CardViewPanel } from './cardViewPanels'
import type { Panels, PanelSection } from './usePanels'

/** What can be put into a section: hidden tabs, and new ones for fields. */
export const addMenu = (panels: Panels, card: Card, section: number): MenuSpec => ({
  config: () => () => {
    // Read inside the inner function, so the hidden tabs are those at the time it is called.
    const hidden = panels.hidden.map(({ name, title }): MenuItemSpec => ({
      label: title(card),
      action: () => panels.add(name, section),
    }))
    return [
      ...(hidden.length ? [{ subheader: _('Hidden tabs') }, ...hidden, '--' as const] : []),
      {
        input: true,
        focusOnLoad: true,
        placeholder: _('Add a custom tab'),
        closeAfterSubmit: true,
        // A name of blanks is empty after the trim, and panels.add ignores an empty name as well
        // as one that is already in the layout.
        submit: (name) => panels.add(name.trim(), section),
      },
    ]
  },
})

interface Context {
  panels: Panels
  card: Card
  screen: Screen
  section: PanelSection
  rename: () => void
}

/** What can be done with a tab. */
export function panelMenu({ name, builtin, options }: CardViewPanel, context: Context): MenuSpec {
  const { panels, card, screen, section, rename } = context
  const { sections } = panels
  // The place among the sections that show, while section.index is the place in the layout. With
  // the layout [[a], [b], [c]] and b not available for this card, c has 1 here but index 2.
  const at = sections.indexOf(section)
  // Counts only tabs that show for this card; the layout may keep others beside them. Beside
  // others, a tab of section 1 begins a new section at 1 when it goes up and at 2 when it goes
  // down.
  const isAlone = section.panels.length === 1
  /** Beside others, a tab begins a section of its own; alone, it joins the next one. */
  const move = (step: -1 | 1) => () =>
    panels.move(
      name,
      isAlone
        ? { section: sections[at + step].index }
        : { section: section.index + (step === 1 ? 1 : 0), isNew: true },
    )

  return {
    config: () => [
      ...options.map((option): MenuItemSpec => ({
        label: option.title,
        checkbox: true,
        value: () => option.enabled(card),
        toggle() {
          option.toggle(card)
          screen.broadcast('cardViewOptionToggled')
        },
      })),
      // The options hold for this device.
      { subheader: _('For everybody') },
      { label: _('Rename tab'), icon: 'pencil', enabled: () => !builtin, action: rename },
      {
        label: _('Move to section above this one'),
        icon: 'bi-arrow-up',
        // A tab that is alone needs a neighbour to join: move reads the index of sections[at - 1],
        // which does not exist for the first one.
        enabled: () => !isAlone || at > 0,
        action: move(-1),
      },
      {
        label: _('Move to section under this one'),
        icon: 'bi-arrow-down',
        // The same at the other end: of three sections, a lone tab in the last has at = 2, and 2 <
        // 2 turns the item off.
        enabled: () => !isAlone || at < sections.length - 1,
        action: move(1),
      },
      builtin
        ? { label: _('Hide tab'), icon: 'bi-eye-slash', action: () => panels.hide(name) }
        : { label: _('Delete tab'), icon: 'trash', action: () => panels.remove(name) },
    ],
  }
}
