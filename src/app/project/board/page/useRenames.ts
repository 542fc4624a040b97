import { watch } from 'vue'
import { nameNow, renamed, renamedView, type Renaming } from '@/app/common/vql'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Id, View } from '@/services/records'
import { isEqual } from '@/store'
import type { BoardScope } from '../boardScope'

interface Named extends Pick<Renaming, 'kind' | 'of'> {
  id: Id
  name: string
}

/** Texts go on meaning what still has the former name. */
function renamingsBetween(former: readonly Named[], next: readonly Named[]): Renaming[] {
  const keyOf = ({ kind, id }: Named) => `${kind} ${id}`
  const present = new Map(next.map((one) => [keyOf(one), one.name]))
  return former.flatMap((one): Renaming | [] => {
    const { kind, name: from, of } = one
    const to = present.get(keyOf(one))
    const isIn = (all: readonly Named[], name: string) =>
      all.some((other) => other.kind === kind && other.of === of && other.name === name)
    return to === undefined || to === from || isIn(next, from) ? [] : { kind, from, to, of }
  })
}

/** What somebody has changed in a view and not saved goes on showing the same. Saved views come from the server. */
export function useRenames(getScope: () => BoardScope | undefined): void {
  const { boardContext, cardGroupStore, viewStore } = useServices()

  function drafts(): View[] {
    const project = getScope()?.project
    return project ? live(viewStore).scopedByProject(project).query({ _draft: true }).toArray() : []
  }

  function things(): Named[] {
    if (!getScope() || !boardContext.isActive()) return []
    const fields = [...live(boardContext.getModelStore()).getAttributesFromModels()]
    const contexts = live(boardContext.getGroupTypeStore(true)).query().toArray()
    const nameOf = new Map<unknown, string>(contexts.map(({ id, name }) => [id, name]))
    const groups = live(cardGroupStore).query((group) => nameOf.has(group.type_id))
    return [
      ...fields.map(({ id, name }): Named => ({ kind: 'field', id, name })),
      ...contexts.map(({ id, name }): Named => ({ kind: 'context', id, name })),
      ...[...groups].map(({ id, title, type_id }): Named => ({
        kind: 'group',
        id,
        name: title,
        of: nameOf.get(type_id),
      })),
    ]
  }

  watch(things, (next, former) => {
    const renamings = renamingsBetween(former, next)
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
      if (isEqual(same, draft)) continue
      viewStore.update(draft, same)
      if (draft === boardContext.getActiveView())
        boardContext.withoutDraft(() => boardContext.showView(draft))
    }
  })
}
