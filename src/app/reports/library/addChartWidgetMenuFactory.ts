/*
 * Builds the menu from which a user picks a chart for a new widget. `getItems` puts together the
 * general charts and the sections for queries, cards and logs, which depend on the project, board
 * and presets in the `Library`. The entries come from `entry`, which leaves out what the server
 * does not offer and calls `pick` with the chart and its options. Helpers return lists, so that a
 * missing entry simply vanishes when they are flattened. At the end, the whole tree is marked for
 * filtering and selection.
 */
import { joinSections, type MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { aggregateFormula, filteredFormula, tagTerm } from '@/app/common/vql'
import { Injectable } from '@/app/registry'
import type { Attribute, CardGroupType, ChartType } from '@/services/records'
import type { WidgetOptions } from '../widgets'
import {
  optionsOfQuery,
  type ChartLibraryOptions,
  type ReportFilterPreset,
  type ReportQueryPreset,
} from './presets'

declare module '@/app/registry' {
  interface Services {
    addChartWidgetMenuFactory: AddChartWidgetMenuFactory
  }
}

export interface Library extends ChartLibraryOptions {
  charts: readonly ChartType[]
  pick: (chart: ChartType, options?: WidgetOptions) => void
  isSelected: (label?: string) => boolean
}

/**
 * Kept out of the general list, because the sections for queries and cards offer them.
 */
const apart = ['query', 'cards', 'progressbar_query']

const group = (label: string, items: MenuItemSpec[]): MenuItemSpec => ({
  type: 'expandable-items',
  label,
  items,
})

/**
 * Presets carry a `title`, ready menu items a `label`. Lists may mix both, and text such as a
 * separator is no preset.
 */
const isPreset = <Preset extends ReportQueryPreset | ReportFilterPreset>(
  entry: Preset | MenuItemSpec,
): entry is Preset => typeof entry === 'object' && !('label' in entry)

/** None where the server does not offer the chart. With a `title`, the chart is picked under that one. */
function entry(
  library: Library,
  label: string,
  wish: { name: string; options?: WidgetOptions; title?: string },
): MenuItemSpec[] {
  const chart = library.charts.find(({ name, hidden }) => name === wish.name && !hidden)
  // The chart is copied, so a title of the entry's own does not change the one in the library.
  return chart
    ? [{ label, action: () => library.pick({ ...chart, title: wish.title ?? chart.title }, wish.options) }]
    : []
}

/**
 * A preset may name another chart than `query`. It is dropped if the server lacks that chart.
 */
const queryEntry = (library: Library, { title, query, chart = 'query' }: ReportQueryPreset) =>
  entry(library, title, { name: chart, title, options: optionsOfQuery(query) })

/** The charts library. */
export class AddChartWidgetMenuFactory extends Injectable(
  'attributeTypes',
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardModelStore',
  'projectLogTypeStore',
) {
  getItems(library: Library): MenuItemSpec[] {
    const sections = [...this.queryItems(library), ...this.cardsItems(library), ...this.logsItems(library)]
    const firstGroup = sections.findIndex((item) => item.items)
    // One separator goes before the first section that expands. If queries are two plain entries
    // and logs a group, it stands between them; if nothing expands, there is none.
    if (firstGroup >= 0) sections.splice(firstGroup, 0, '--')

    // Works down through the groups. Separators are returned untouched, as they can be neither
    // filtered nor selected.
    const marked = (item: MenuItemSpec): MenuItemSpec => {
      if (typeof item === 'string' || item.label === '--') return item
      // Entries of different groups may have one label: each of them can still be picked.
      const own = item.items
        ? { items: item.items.map(marked) }
        : { enableActionOnselected: true, noCloseAfterAction: true }
      return {
        ...item,
        ...own,
        filterable: true,
        // A function, so that the selection is looked up when the menu asks and not when it is
        // built.
        selected: () => library.isSelected(item.label),
      } as MenuItemSpec
    }
    return [...this.chartItems(library), ...sections].map(marked)
  }

  /**
   * Without a project this is empty, and charts that require a group type are then listed as plain
   * entries.
   */
  private groupTypes({ project }: Library): CardGroupType[] {
    return project ? this.cardGroupTypeStore.scopedByEnabled(project, true).query().toArray() : []
  }

  private chartItems(library: Library): MenuItemSpec[] {
    const groupTypes = this.groupTypes(library)
    const listed = library.charts.filter(
      (chart) => !chart.hidden && !chart.available_for && !apart.includes(chart.name),
    )
    // A chart that requires a group type opens into one entry per type. With a type "Stage" of id
    // 3, picking it passes `{ group_type_id: 3 }`. If the server does not require the type, or
    // there is none, the chart is picked directly.
    const itemOf = ({ name, title, options }: ChartType) =>
      groupTypes.length && options.some((spec) => spec.name === 'group_type_id' && spec.required)
        ? group(
            title,
            groupTypes.flatMap((type) =>
              entry(library, type.name, { name, options: { group_type_id: type.id } }),
            ),
          )
        : entry(library, title, { name })
    // An empty or null category counts as none, so that such charts are found by the call without
    // an argument.
    const itemsIn = (category?: string) =>
      listed.filter((chart) => (chart.category || undefined) === category).flatMap(itemOf)
    // Names each category once, in the order in which the charts first mention it.
    const categories = new Set(listed.flatMap(({ category }) => category || []))
    return [...itemsIn(), ...[...categories].map((category) => group(category, itemsIn(category)))]
  }

  private queryItems(library: Library): MenuItemSpec[] {
    const { project, queries } = library
    const fields = project
      ? this.cardModelStore.scopedByEnabled(project).getAttributesFromModels().toArray()
      : []
    const custom = (label: string) => [
      ...entry(library, label, { name: 'query' }),
      ...entry(library, _('Query as progress bar'), { name: 'progressbar_query' }),
    ]
    // With neither presets nor fields, a group would hold only the custom entries, so they are
    // listed directly. An empty list of presets still makes a group.
    if (!queries && !fields.length) return custom(_('Query'))
    const presets = (queries ?? []).flatMap((each) =>
      isPreset<ReportQueryPreset>(each) ? queryEntry(library, each) : each,
    )
    const ofFields = fields.flatMap((field) => this.fieldItem(library, field))
    return [group(_('Query'), joinSections([presets, ofFields, custom(_('Custom query'))]))]
  }

  /**
   * Fields that can be added up get totals, and sums by group where there is a board. Those that
   * can only be grouped get a count by value. Others, and fields of an unregistered type, are left
   * out.
   */
  private fieldItem(library: Library, { id, name, type }: Attribute): MenuItemSpec[] {
    const { aggregates, groupable } = this.attributeTypes.get(type) ?? {}
    if (aggregates) {
      const totals = [
        { title: _('Sum across all cards'), query: aggregateFormula('sum', name) },
        { title: _('Average across all cards'), query: aggregateFormula('avg', name) },
        { title: _('Maximum across all cards'), query: aggregateFormula('max', name) },
        { title: _('Minimum across all cards'), query: aggregateFormula('min', name) },
      ].flatMap((preset) => queryEntry(library, preset))
      return [group(name, joinSections([totals, this.sumsByGroup(library, name)]))]
    }
    const query = { query: 'count()', group_by: `attribute:${id}`, viz: 'bar' }
    return groupable ? [group(name, queryEntry(library, { title: _('Count cards by value'), query }))] : []
  }

  /**
   * Offers the field's sum for the cards of one group at a time. For a group "Later" and a field
   * "Cost", the formula filters by the group's tag and then sums the field. The groups are those
   * of a board, so without one there is nothing to offer.
   */
  private sumsByGroup(library: Library, field: string): MenuItemSpec[] {
    const { board } = library
    if (!board) return []
    return this.groupTypes(library).flatMap((type) => {
      // Sorted by position, so the entries follow the order of the groups.
      const sums = this.cardGroupStore
        .scopedByType(type, board, false)
        .query()
        .sortBy('position')
        .toArray()
        .flatMap(({ title }) =>
          queryEntry(library, {
            title,
            query: filteredFormula(tagTerm(title), aggregateFormula('sum', field)),
          }),
        )
      // A group type without groups on this board gets no heading.
      return sums.length ? group(_('Sum for cards in {grouptype}', { grouptype: type.name }), sums) : []
    })
  }

  private cardsItems(library: Library): MenuItemSpec[] {
    const { project, board, filters } = library
    // Lists of cards are offered only where both a project and a board are given.
    if (!project || !board) return []
    const custom = (label: string) => entry(library, label, { name: 'cards', options: { mode: 'list' } })
    // Missing filters give the single entry "Cards"; an empty list gives a group that holds
    // "Custom filter" alone.
    if (!filters) return custom(_('Cards'))
    // Presets become entries that store their filter and show as a list. Ready menu items pass as
    // they are.
    const presets = filters.flatMap((each) =>
      isPreset<ReportFilterPreset>(each)
        ? entry(library, each.title, {
            name: 'cards',
            title: each.title,
            options: { filter: each.filter, mode: 'list' },
          })
        : each,
    )
    return [group(_('Cards'), joinSections([presets, custom(_('Custom filter'))]))]
  }

  private logsItems(library: Library): MenuItemSpec[] {
    const { project, charts } = library
    // Hidden charts are still among these, but `entry` drops them below.
    const ofLogs = charts.filter(({ available_for }) => available_for === 'logs')
    // Repeats the log charts under each log type, whose id goes into the options: a type of id 9
    // passes `{ log_type_id: 9 }`. Without a project there are no types and thus no section.
    const types = (project ? this.projectLogTypeStore.scopedByProject(project).query().toArray() : []).map(
      (type) =>
        group(
          type.name,
          ofLogs.flatMap(({ name, title }) =>
            entry(library, title, { name, options: { log_type_id: type.id } }),
          ),
        ),
    )
    return types.length ? [group(_('Logs'), types)] : []
  }
}
