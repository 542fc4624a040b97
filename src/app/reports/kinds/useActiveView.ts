import { onScopeDispose, shallowRef } from 'vue'
import type { ReportWidgetContext } from './ReportWidgetContext'

/** The active view of a context, with the cards and groups that it had when it became so. */
export function useActiveView(context: ReportWidgetContext) {
  const read = () => {
    const { activeView: view, cardStore: store, groupByGroups, groupByChoices } = context
    return view && { view, store, groupByGroups, groupByChoices }
  }
  const active = shallowRef(read())
  onScopeDispose(context.on('activeViewChanged', () => (active.value = read())))
  return active
}
