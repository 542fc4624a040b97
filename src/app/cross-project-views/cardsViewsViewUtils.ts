import { Injectable } from '@/app/registry'
import type { GroupBySpec, View } from '@/services/records'
import { isEqual } from '@/store'
import { shownProps } from './viewStore'

declare module '@/app/registry' {
  interface Services {
    cardsViewsViewUtils: CardsViewsViewUtils
  }
}

type Spec = Partial<GroupBySpec>

const isEmpty = (value: unknown): boolean =>
  value === null ||
  value === undefined ||
  value === '' ||
  value === 0 ||
  (typeof value === 'object' && !Object.keys(value).length)

/** Brings views into a form on which all who show or save them can rely. */
export class CardsViewsViewUtils extends Injectable('cardGroupTypeStore', 'cardModelStore') {
  /** What a view is grouped by, columns first and then lanes. What cannot be resolved becomes "nothing". */
  getCleanGroupBySpecsFromView(view: Partial<View>): GroupBySpec[] {
    const given = view.group_by || this.olderSpec(view)
    const specs: Spec[] = Array.isArray(given) ? given : [given, {}]
    return specs.map((spec) => (this.isValid(spec) ? spec : { type: 'nothing' }))
  }

  /** Options that say nothing are left out; an empty list of columns says that none is wanted. */
  buildCleanModeOptions(options: View['mode_options'] | null | undefined): View['mode_options'] {
    const entries = Object.entries(options ?? {})
    return Object.fromEntries(
      entries.filter(
        ([name, value]) => !isEmpty(value) || (name === 'visible_attributes' && Array.isArray(value)),
      ),
    )
  }

  /** Whether both show the same, in whatever way that is written: no filter is null as well as an empty text. */
  showSame(...views: [Partial<View>, Partial<View>]): boolean {
    const [one, other] = views.map((view) => {
      const [columns, lanes = { type: 'nothing' }] = this.getCleanGroupBySpecsFromView(view)
      return {
        ...Object.fromEntries(shownProps.map((name) => [name, view[name] || null])),
        mode_options: this.buildCleanModeOptions(view.mode_options),
        group_by: [columns, lanes],
      }
    })
    return isEqual(one, other)
  }

  private olderSpec({ group_type_id, group_by_attribute_id: id }: Partial<View>): Spec {
    if (group_type_id && this.cardGroupTypeStore.exists(group_type_id)) {
      return { type: 'group_type', id: group_type_id }
    }
    return id && this.cardModelStore.getGroupableAttributes({ id }).length ? { type: 'attribute', id } : {}
  }

  private isValid(spec?: Spec | null): spec is GroupBySpec {
    switch (spec?.type) {
      case 'name':
        return typeof spec.id === 'string' && spec.id !== ''
      case 'group_type':
        return this.cardGroupTypeStore.exists(spec.id)
      case 'attribute':
        return !!this.cardModelStore.getAttribute(spec.id)
      case 'projects':
      case 'orgs':
      case 'teams':
        return true
      default:
        return false
    }
  }
}
