import { need } from '@/app/common/lazy'
import { services } from '@/app/registry'

/** Goes to the search page: with a query, to a new draft that holds it. */
export async function openSearchPage(query: string, org?: { id: number } | null): Promise<void> {
  const { router } = services
  if (!query) return void router.push({ name: 'search' })
  const { globalSearchContext } = await need('cards')
  const { activeView } = globalSearchContext
  const draft = globalSearchContext.startDraft({
    filter: query,
    ...(org && { filter_scopes: [['org', org.id]] }),
  })
  const v = String(draft.id)
  const { name, query: address } = router.currentRoute.value
  // Nothing would follow an address that stays the same.
  if (name === 'search' && address.v === v) return void globalSearchContext.setView({ ...draft })
  // Back must not lead to the draft that has just made room.
  const replace = !!activeView?._draft && !activeView.from_view_id
  await router.push({ name: 'search', query: { v }, replace })
}
