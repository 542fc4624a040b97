/*
 * Builds the menu that filters the journal by people and by actions, and the sentence that sums up
 * the choice. Both tabs get their entries from `ticks`, which reads and writes one list of the
 * journal filters kept in the view mode options. Nothing is held here: the entries and the label
 * look the filters up again when they are called.
 */
import {
  combinedWatch,
  valueWatch,
  type MenuItemSpec,
  type MenuSpec,
  type MenuTabSpec,
  type MenuWatch,
} from '@/app/common/menu'
import { escapeHtml } from '@/app/common/safe'
import { inSentence } from '@/app/common/text/inSentence'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { isEqual } from '@/store'
import {
  boardUsers,
  changeJournalFilters,
  chosenActions,
  chosenActors,
  journalFilters,
} from './journalFilters'

declare module '@/app/registry' {
  interface Services {
    activitiesFiltersMenuFactory: ActivitiesFiltersMenuFactory
  }
}

type Choice = { value: unknown; label: string; img?: string }

/**
 * The last entry empties only the list named by `list`, so clearing the people leaves the chosen
 * actions alone.
 */
function ticks(list: 'actors' | 'actions', choices: Choice[]): MenuItemSpec[] {
  const chosen = (): unknown[] => journalFilters()[list] ?? []
  const choose = (values: unknown[]) => changeJournalFilters({ [list]: values })
  const items = choices.map(({ value, ...look }): MenuItemSpec => {
    // The values of actions are query objects, so they are compared by content and not by
    // identity.
    const selected = () => chosen().some((other) => isEqual(other, value))
    return {
      ...look,
      selected,
      enableActionOnselected: true,
      noCloseAfterAction: true,
      // With [1, 2] chosen, picking 2 stores [1], and picking 3 stores [1, 2, 3]. The list is read
      // at the time of the click, so earlier clicks in the same open menu count.
      action: () =>
        choose(selected() ? chosen().filter((other) => !isEqual(other, value)) : [...chosen(), value]),
    }
  })
  return [...items, '--', { label: _('Deselect all'), action: () => choose([]) }]
}

/**
 * Three names are shown in full; of four, the last gives way to dots: "A, B, C, ...". An empty
 * list gives an empty string, which lets the label fall back to its general words.
 */
const firstThree = (names: string[]) => (names.length > 3 ? [...names.slice(0, 3), '...'] : names).join(', ')

/** Whose activities the journal shows, and of which kinds. */
export class ActivitiesFiltersMenuFactory extends Injectable(
  'baseUrl',
  'defaultActivityActions',
  'projectMemberStore',
) {
  get(): MenuSpec {
    return { config: () => () => this.getTabs(), options: { withTabs: true, watch: this.watch() } }
  }

  watch(): MenuWatch {
    return combinedWatch(
      this.projectMemberStore,
      valueWatch(() => this.getToggleLabel()),
    )
  }

  getTabs(): MenuTabSpec[] {
    return [
      { title: _('Members'), items: () => this.getActorItems() },
      { title: _('Actions'), items: () => this.getActionItems() },
    ]
  }

  getActorItems(): MenuItemSpec[] {
    return ticks(
      'actors',
      boardUsers().map(({ id, display_name, avatar }) => ({
        value: id,
        label: display_name,
        img: this.baseUrl.join(avatar),
      })),
    )
  }

  getActionItems(): MenuItemSpec[] {
    return ticks(
      'actions',
      this.defaultActivityActions
        .get()
        .map(({ display_name, queryParams }) => ({ value: queryParams, label: display_name })),
    )
  }

  /** Plain text; with `emphasis` markup, in which the names are escaped. */
  getToggleLabel(emphasis = false): string {
    const filters = journalFilters()
    if (!filters.actors?.length && !filters.actions?.length) return _('Showing all actions for everybody')
    const actions = chosenActions(filters).map(({ display_name }) => inSentence(display_name))
    const actors = chosenActors(filters, boardUsers()).map(({ display_name }) => display_name)
    const part = (text: string) => (emphasis ? `<strong>${escapeHtml(text)}</strong>` : text)
    // The general words also stand in when what is stored no longer matches a preset or a member.
    return _('Only showing {actions} for {actors}', {
      actions: part(firstThree(actions) || _('all actions')),
      actors: part(firstThree(actors) || _('everybody')),
    })
  }
}
