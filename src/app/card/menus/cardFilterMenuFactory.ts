/*
 * Builds the menu of ready-made filters. Choosing an item hands a piece of query text to the
 * `append` callback, and nothing here runs a search. With a workspace, its fields, groups and
 * shortcuts come before the common filters; without one only the common filters remain. The same
 * tree can be reshaped into lists that unfold in place by `getExpandableItems`, and
 * `transformItemsInPanels` turns such lists back into submenus.
 */
import { byName } from '@/app/common/byName'
import { joinSections, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { fieldTerm, groupTerm, ungroupedTerm } from '@/app/common/vql'
import { Injectable } from '@/app/registry'
import type { Card, Project } from '@/services/records'
import { choice, ownItem, sharedItem, stateItem, yesOrNo, type Append } from './commonFilters'
import { boardFiltersShortcuts } from './menuExtensions'

declare module '@/app/registry' {
  interface Services {
    cardFilterMenuFactory: CardFilterMenuFactory
  }
}

type Workspace = Project | null | undefined
type Board = Card | null | undefined

/**
 * A shortcut without an `enabled` test is shown in every workspace.
 */
const shortcutItems = (project: Project, append: Append): MenuItemSpec[] =>
  boardFiltersShortcuts
    .get()
    .filter(({ enabled }) => enabled?.(project) ?? true)
    .map(({ title, query }) => choice(title, query, append))

function expandable(item: MenuItemSpec): MenuItemSpec {
  if (typeof item === 'string') return item
  // A submenu may be a list, a function, or a function that returns another function, as the menu
  // factories' `config` does. This line and the one that fills `items` undo one layer each.
  const content = typeof item.submenu === 'function' ? item.submenu() : (item.submenu ?? item.items)
  // An item with nothing below it is returned as it is and keeps its action.
  if (!content) return item
  const items = (typeof content === 'function' ? content() : content) as MenuItemSpec[]
  // Only the label, the `enabled` test and the children survive for an item with children. The
  // children go through the same conversion, so the whole tree is resolved at once.
  return { type: 'expandable-items', label: item.label, enabled: item.enabled, items: items.map(expandable) }
}

/** Ready-made filters. Without a workspace there are only those that hold for all cards. */
export class CardFilterMenuFactory extends Injectable(
  'attributeTypes',
  'boardContext',
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardModelStore',
) {
  get(project: Workspace, board: Board, append: Append): MenuSpec & { config: MenuItemSpec[] } {
    // `config` is a finished list here, so fields, groups and types are those known at the time of
    // the call. Call it again to pick up later changes.
    return { config: this.getItems(project, board, append) }
  }

  getItems(project: Workspace, board: Board, append: Append): MenuItemSpec[] {
    const { boardContext } = this
    const common: MenuItemSpec[] = [
      ownItem(append),
      { label: _('Type'), submenu: this.typeItems(project, append) },
      stateItem(append),
      sharedItem(append),
      {
        label: _('Archived'),
        // Stays a function so that it follows the view: on an active board that leaves archived
        // cards out, this filter is disabled.
        enabled: () => !boardContext.isActive() || boardContext.areArchivedIncluded(),
        submenu: yesOrNo('archived', append),
      },
    ]
    if (!project) return common
    return joinSections([
      this.fieldItems(project, append),
      this.contextItems(project, board ?? project.top_level_card, append),
      shortcutItems(project, append),
      common,
    ])
  }

  /** The same items as lists that unfold in place. */
  getExpandableItems(project: Workspace, board: Board, append: Append): MenuItemSpec[] {
    return this.getItems(project, board, append).map(expandable)
  }

  /** Lists that unfold become panels again. */
  transformItemsInPanels(items: MenuItemSpec[]): MenuItemSpec[] {
    // Needed at every depth, hence the recursion. An item without `items`, a separator included,
    // passes through unchanged.
    return items.map((item) =>
      item.items
        ? { label: item.label, enabled: item.enabled, submenu: this.transformItemsInPanels(item.items) }
        : item,
    )
  }

  private fieldItems(project: Project, append: Append): MenuItemSpec[] {
    const fields = this.cardModelStore.scopedByEnabled(project).getSupportingAttributes('filterable')
    const listed = new Set<string>()
    return fields
      .toArray()
      .toSorted(byName)
      .flatMap((field) => {
        const submenu = this.attributeTypes.get(field.type)?.getFilters?.(project, field, append)
        // A query names fields, and cannot tell those of one name apart.
        const key = `${field.type} ${field.name}`
        // Of two fields with the same type and name, say two text fields called "Budget", the
        // first one is listed and the second skipped. A field without filters returns before its
        // key is recorded, so it does not block a namesake that has some.
        if (!submenu?.length || listed.has(key)) return []
        listed.add(key)
        return { label: field.name, submenu }
      })
  }

  private contextItems(project: Project, board: Card, append: Append): MenuItemSpec[] {
    const contexts = this.cardGroupTypeStore.scopedByEnabled(project).query().toArray()
    // `toSorted` leaves the queried array alone, and returning an empty list from `flatMap` drops
    // a context that has no groups on this board.
    return contexts.toSorted(byName).flatMap((context) => {
      const groups = this.cardGroupStore.scopedByType(context, board).query().sortBy('position').toArray()
      if (!groups.length) return []
      // "None" and "Any" ask about the context as a whole, the entries below the separator about
      // one group by its title.
      const submenu: MenuItemSpec[] = [
        choice(_('None'), ungroupedTerm(context.name), append),
        choice(_('Any'), groupTerm(context.name), append),
        '--',
        ...groups.map(({ title, color, icon }) => ({
          ...choice(title, groupTerm(context.name, title), append),
          color: color ?? undefined,
          icon: icon ?? undefined,
          classes: 'icon-right',
        })),
      ]
      return { label: context.name, submenu }
    })
  }

  private typeItems(project: Workspace, append: Append): MenuItemSpec[] {
    // Without a workspace the list comes down to "No type". Otherwise, models that have a
    // `base_model_id` are left out below, and the sort in place there works on the fresh array
    // made by `filter`.
    const models = project ? this.cardModelStore.scopedByEnabled(project).query().toArray() : []
    return [
      choice(_('No type'), fieldTerm('type', '=', 'empty'), append),
      ...models
        .filter(({ base_model_id }) => !base_model_id)
        .sort(byName)
        .map(({ name }) => choice(name, fieldTerm('type', '=', { text: name }), append)),
    ]
  }
}
