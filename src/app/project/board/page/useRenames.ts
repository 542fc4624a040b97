/*
 * Watches the names of types, fields, contexts and groups on the active board and, when one
 * changes, rewrites what mentions it in the view options on screen and in the project's draft
 * views. The function things lists what can be renamed, renamingsBetween compares the former list
 * with the next, and the outcome is written only where it makes a difference.
 */
import { watch } from 'vue'
import { type Named, nameNow, renamed, renamedView, renamingsBetween } from '@/app/common/vql'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { View } from '@/services/records'
import { isEqual } from '@/store'
import type { BoardScope } from '../boardScope'

/** What somebody has changed in a view and not saved goes on showing the same. Saved views come from the server. */
export function useRenames(getScope: () => BoardScope | undefined): void {
  const { boardContext, cardGroupStore, viewStore } = useServices()

  function drafts(): View[] {
    const project = getScope()?.project
    return project ? live(viewStore).scopedByProject(project).query({ _draft: true }).toArray() : []
  }

  function things(): Named[] {
    if (!getScope() || !boardContext.isActive()) return []
    const models = live(boardContext.getModelStore())
    const fields = [...models.getAttributesFromModels()]
    const contexts = live(boardContext.getGroupTypeStore(true)).query().toArray()
    // Serves twice: its keys pick the groups that belong to these contexts, and its values give
    // the name of the context each group is of.
    const nameOf = new Map<unknown, string>(contexts.map(({ id, name }) => [id, name]))
    const groups = live(cardGroupStore).query((group) => nameOf.has(group.type_id))
    return [
      ...models
        .query({ base_model_id: (id) => !id })
        .toArray()
        .map(({ id, name }): Named => ({ kind: 'type', id, name })),
      ...fields.map(({ id, name, model_id, model_is_base }): Named => {
        // A field of a base model gets no part, any other the id of its model.
        return { kind: 'field', id, name, part: model_is_base ? undefined : model_id }
      }),
      ...contexts.map(({ id, name }): Named => ({ kind: 'context', id, name })),
      ...[...groups].map(({ id, title, type_id, parent_id }): Named => {
        return { kind: 'group', id, name: title, of: nameOf.get(type_id), part: parent_id }
      }),
    ]
  }

  watch(things, (next, former) => {
    const renamings = renamingsBetween(former, next)
    // Each run of things makes a new array, so the watcher is called even when no name differs;
    // then it stops here.
    if (!renamings.length) return
    const names = {
      query: (text: string) => renamed(text, renamings),
      name: (name: string) => nameNow(name, renamings),
    }
    // A saved view comes from the server, but the columns that the reader looks at stay meanwhile.
    const { viewModeOptions } = boardContext.top()
    const { mode_options } = renamedView({ mode_options: viewModeOptions.data }, names)
    if (!isEqual(mode_options, viewModeOptions.data))
      boardContext.withoutDraft(() => viewModeOptions.update(mode_options))
    for (const draft of drafts()) {
      const same = renamedView(draft, names)
      // A draft that comes out equal mentions nothing renamed, and the store is spared an update.
      if (isEqual(same, draft)) continue
      viewStore.update(draft, same)
      if (draft === boardContext.getActiveView())
        boardContext.withoutDraft(() => boardContext.showView(draft))
    }
  })
}
