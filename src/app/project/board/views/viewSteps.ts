import { forgettable } from '@/app/common/records/forgettable'
import { services } from '@/app/registry'
import type { View } from '@/services/records'

type OnView = (view: View) => void

/** How to show what becomes of `source`: on the open board, as long as that is open, or else on the search page. */
export function showerOf(source: View): OnView {
  const { boardContext, router } = services
  if (boardContext.isActive() && source.project_id) {
    return boardContext.guard((view) => boardContext.setActiveView(view))
  }
  return ({ id }) => {
    // A step back must not lead to a draft that is gone.
    const replace = !!source._draft && router.currentRoute.value.name === 'search'
    void router.push({ name: 'search', query: { v: id }, replace })
  }
}

/** A view across workspaces is saved with the organisation that the user works in. */
export function saveCopy(
  view: View,
  { name, isPublic = false, done }: { name: string; isPublic?: boolean; done: OnView },
): Promise<void> {
  const { appContext, viewActions } = services
  const org_id = !view.project_id && appContext.focus === 'org' ? appContext.org?.id : view.org_id
  return forgettable(viewActions.createFromLocalView(name, { ...view, org_id }, isPublic).then(done))
}
