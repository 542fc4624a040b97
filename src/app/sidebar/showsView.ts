import type { View } from '@/services/records'

/** Whether an entry of a sidebar is that of the active view. A changed view is a draft, which stands for the saved one. */
export const showsView = (active: View, { id }: View): boolean =>
  [active.id, active.from_view_id].includes(id)
