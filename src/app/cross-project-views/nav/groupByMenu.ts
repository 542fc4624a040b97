/*
 * Builds the menu that chooses what a view is grouped by, and tells whether a view is grouped by a
 * given thing. A grouping is a list of two specs, columns first and swimlanes second, with
 * `nothing` for an unused level. The buttons of one menu share a local copy of that list: an
 * action changes one level, hands the whole list to `onChange`, and the other buttons read the new
 * state from the copy.
 */
import { toValue, type MaybeRefOrGetter } from 'vue'
import type { MenuItemButton, MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { withColon } from '@/app/common/text/withColon'
import { _, _n } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { GroupBySpec } from '@/services/records'
import { fieldNameOrder } from '../fieldNameOrder'
import type { GroupByChoice } from '../groupByList'
import type { WrappedView } from '../host/WrappedView'

declare module '@/app/registry' {
  interface Services {
    cardsViewGroupByMenu: GroupByMenu
  }
}

type OnSpecs = (specs: GroupBySpec[]) => void
type Look = Pick<MenuItemButton, 'label' | 'icon' | 'small' | 'tooltip'>

const nothing: GroupBySpec = { type: 'nothing' }
/** With fewer names, the eye is faster than a filter. */
const manyNames = 10

/**
 * Types without a name have no id on either side, so for them the type alone decides.
 */
const isSame = (a: GroupBySpec, b: GroupBySpec) => a.type === b.type && a.id === b.id
/**
 * Gives two specs in every case: a mode without groups yields `nothing` twice.
 */
const specsOf = (view: WrappedView): GroupBySpec[] =>
  [0, 1].map((level) => ({ ...nothing, ...view.getGroupBy()?.[level].spec }))

/** What a view can be grouped by. Each row has a button for the columns, and one for the swimlanes of a kanban. */
export class GroupByMenu extends Injectable('attributeTypes') {
  getMenu(
    choices: readonly GroupByChoice[],
    view: MaybeRefOrGetter<WrappedView>,
    onChange: OnSpecs,
    forceSimpleGroupBy?: boolean,
  ): MenuSpec {
    // The view is resolved when `config` runs, so a ref or getter gives the view of that moment,
    // not of the call to `getMenu`.
    return {
      config: () => this.getMenuItems(choices, toValue(view), onChange, forceSimpleGroupBy),
      options: { title: _('Group by...') },
    }
  }

  getMenuItems(
    choices: readonly GroupByChoice[],
    view: WrappedView,
    onChange: OnSpecs,
    forceSimpleGroupBy?: boolean,
  ): MenuItemSpec[] {
    // If this is false, each row has just its first button, and the menu is not asked to stay open
    // after a choice.
    const isTwice = view.isGroupableTwice() && !forceSimpleGroupBy
    // The view of one choice may come after the next is made.
    let specs = specsOf(view)

    function button(level: number, spec: GroupBySpec, look: Look): MenuItemButton {
      const isName = spec.type === 'name'
      const selected = () => isSame(specs[level], spec)
      return {
        ...look,
        selected,
        // Only names are kept from standing on both levels; a type such as `teams` can be chosen
        // for columns and swimlanes alike.
        disabled: () => isTwice && isName && isSame(specs[1 - level], spec),
        noCloseAfterAction: isTwice,
        action() {
          // A click on a chosen swimlane name clears that level: [Étape, sprint 9] becomes [Étape,
          // nothing]. A column is never cleared this way, as level 0 ends the condition. `with`
          // makes a new array, so the one passed to `onChange` earlier stays as it was.
          specs = specs.with(level, level && isName && selected() ? nothing : spec)
          onChange(specs)
        },
      }
    }
    const row = (spec: GroupBySpec, look: Look) => ({
      buttons: [
        button(0, spec, look),
        ...(isTwice
          ? [
              button(1, spec, {
                tooltip: `${withColon(_('Swimlanes'))} ${look.label}`,
                icon: 'bi-view-stacked',
              }),
            ]
          : []),
      ],
    })

    const compare = fieldNameOrder()
    // `toSorted` copies, which leaves the caller's readonly choices in their order.
    const named = choices
      .toSorted((a, b) => compare(a.id, b.id))
      .map((choice) => ({
        ...row({ type: 'name', id: choice.id }, this.lookOf(choice)),
        filterable: choices.length >= manyNames,
        filterPredicate: (text: string) => choice.id.toLowerCase().includes(text.toLowerCase()),
      }))
    return [
      ...(isTwice ? [{ subheader: _('Columns'), small: _('Swimlanes'), classes: 'mod-positions' }] : []),
      row(nothing, { label: _('Nothing') }),
      row({ type: 'orgs' }, { label: _('Organizations') }),
      row({ type: 'teams' }, { label: _('Teams') }),
      row({ type: 'projects' }, { label: _('Workspaces') }),
      ...(named.length ? ['--' as const, ...named] : []),
    ]
  }

  isGroupedBy(
    view: WrappedView,
    position: 'first' | 'second',
    type: GroupBySpec['type'],
    id?: GroupBySpec['id'],
  ): boolean {
    // Without an `id` this matches only a spec that has none, so asking for `name` alone doesn't
    // find a grouping by some name.
    return isSame(specsOf(view)[position === 'second' ? 1 : 0], { type, id })
  }

  /** In how many workspaces the name stands, and for what. */
  private lookOf({ id: label, types }: GroupByChoice): Look {
    // One entry in `types` counts as one workspace, and repeated kinds are merged only below: two
    // contexts and one field of another kind give a count of 3 and two kinds.
    const count = types.length
    const small = count ? `(${_n('{count} workspace', '{count} workspaces', count, { count })})` : undefined
    const kinds = [...new Set(types)]
    if (kinds.length > 1) {
      const counted = kinds.flatMap((kind) => {
        // A kind that `attributeTypes` doesn't know is left out of the tooltip but still counts in
        // `small`.
        const type = this.attributeTypes.get(kind)
        return type ? `${type.title} (${types.filter((other) => other === kind).length})` : []
      })
      return { label, small, icon: 'plus-square-o', tooltip: counted.join(', ') }
    }
    if (kinds[0] === 'context') return { label, small, icon: 'cubes', tooltip: _('Context') }
    return { label, small, icon: this.attributeTypes.get(kinds[0])?.icon }
  }
}
