import type { CardGroupType } from '../../src/services/records.ts'
import { db, type StoredProject } from '../db.ts'
import { newView } from './views.ts'

/** The view that a new workspace opens in. */
export function addFirstView(project: StoredProject, mode: string, context?: CardGroupType): void {
  db.views.insert({
    ...newView(),
    name: mode.replace(/^./, (letter) => letter.toUpperCase()),
    mode,
    // What a form sends may be in no column.
    mode_options: { showUngroupedCards: true },
    ...(context && { group_by: { type: 'group_type', id: context.id } }),
    project_id: project.id,
    created_by: project.created_by,
    is_public: true,
    position: 1,
  })
}
