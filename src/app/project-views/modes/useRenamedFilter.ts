/*
 * Rewrites the query of an unsaved view when a field, a context or a group that it may name gets
 * another name. A watcher compares the named things before and after a change, matches them by
 * kind and id, and passes the differences to renamed.
 */
import { watch } from 'vue'
import { renamed, type Renaming } from '@/app/common/vql'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Id } from '@/services/records'

/**
 * For a group, `of` is the name of its context.
 */
type Named = Pick<Renaming, 'kind' | 'of'> & { id: Id; name: string }

/** What somebody has typed to filter by goes on finding the same. Saved filters come from the server. */
export function useRenamedFilter(): void {
  const { boardContext, cardGroupStore } = services
  const scope = boardContext.top()

  function things(): Named[] {
    // Without a query there is nothing to rewrite. When one first appears, the former list is
    // empty, so no renaming is found.
    if (!live(boardContext.getSearch()).query) return []
    const fields = live(boardContext.getModelStore()).getAttributesFromModels()
    const contexts = live(boardContext.getGroupTypeStore(true)).query().toArray()
    const nameOf = new Map<unknown, string>(contexts.map(({ id, name }) => [id, name]))
    const groups = live(cardGroupStore).query((group) => nameOf.has(group.type_id))
    return [
      ...[...fields].map(({ id, name }): Named => ({ kind: 'field', id, name })),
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
    if (!scope.activeView?._draft) return
    const { query } = boardContext.getSearch()
    const renamings = former.flatMap(({ kind, id, name, of }): Renaming | [] => {
      const now = next.find((one) => one.kind === kind && one.id === id)
      // An old name that something else of its kind still bears is left alone. If the fields 2 and
      // 3 are both called Owner and 2 becomes Lead, the query keeps Owner. This also skips things
      // that kept their name; deleted ones have no `now`.
      const isStillThere = next.some((one) => one.kind === kind && one.name === name && one.of === of)
      return now && !isStillThere ? { kind, from: name, to: now.name, of } : []
    })
    const same = renamed(query, renamings)
    // Filtering is set off only when the text differs, not by a renaming that the query does not
    // mention.
    if (same !== query) boardContext.filter(same)
  })
}
