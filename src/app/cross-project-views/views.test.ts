/*
 * Checks how views are read, drafted, ordered and sent, by way of the shared services of the
 * registry. The store is emptied and refilled before each test, so that ids and positions start
 * out the same. Services that would go to the server are replaced by fakes, which note their
 * parameters in `sent` and answer at once.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { replaceService, services } from '@/app/registry'
import type { View } from '@/services/records'
import '.'

const { viewActions, cardsViewsViewUtils, viewStore } = services

const makeView = (id: number, fields: Partial<View> = {}) =>
  ({ id, name: `View ${id}`, mode: 'kanban', position: id, project_id: 1, ...fields }) as View

/** What a request was given, and how to answer it. */
const sent = vi.fn()
/**
 * Parameters are noted when the request goes out, not when it is prepared. One function serves
 * every verb, so these tests do not tell a post from a put.
 */
const action = (answer: unknown) => ({
  prepare: (params: object) => {
    const send = (done?: (data: unknown) => void) => {
      sent(params)
      done?.(answer)
    }
    return { get: send, post: send, put: send, delete: send }
  },
})

// Group type 7 and attribute 5 are the only ones known here; the cases below play on ids beside
// them.
beforeEach(() => {
  replaceService('cardGroupTypeStore', { exists: (id: unknown) => id === 7 })
  replaceService('cardModelStore', {
    getAttribute: (id: unknown) => (id === 5 ? ({ id: 5 } as never) : undefined),
    getGroupableAttributes: (({ id }: { id: number }) => (id === 5 ? [{ id }] : [])) as never,
  })
  sent.mockClear()
  viewStore.clear()
  viewStore.upsertMany([1, 2, 3, 4].map((id) => makeView(id)))
  // View 9 has no workspace but shares position 1 with view 1, which would show if a move in
  // workspace 1 reached beyond its own list.
  viewStore.upsert(makeView(9, { position: 1, project_id: undefined }))
})

const nothing = { type: 'nothing' }
// What is not known, such as group type 8, reads as `nothing`, and so does an empty name. A lone
// field or spec is filled up to two levels, while a list keeps its length: one unknown attribute
// gives one `nothing`.
it.each<[Partial<View>, object[]]>([
  [{}, [nothing, nothing]],
  [{ group_by_attribute_id: -1 }, [nothing, nothing]],
  [{ group_by_attribute_id: 5 }, [{ type: 'attribute', id: 5 }, nothing]],
  [{ group_type_id: 7 }, [{ type: 'group_type', id: 7 }, nothing]],
  [{ group_type_id: 8 }, [nothing, nothing]],
  [{ group_by: { type: 'name', id: 'Stage' } }, [{ type: 'name', id: 'Stage' }, nothing]],
  [{ group_by: [{ type: 'name', id: '' }, { type: 'projects' }] }, [nothing, { type: 'projects' }]],
  [{ group_by: [{ type: 'attribute', id: 6 }] }, [nothing]],
])('reads what %o is grouped by', (view, specs) => {
  expect(cardsViewsViewUtils.getCleanGroupBySpecsFromView(view)).toEqual(specs)
})

it('gathers the changes of a saved view in one draft, and keeps one free draft for a workspace', () => {
  const views = viewStore.scopedByProject({ id: 1 })
  const saved = viewStore.get(1)
  const reasons: unknown[] = []
  const off = viewStore.on('removed', (_, reason) => reasons.push(reason))
  const { id } = views.upsertDraftView({ ...saved, id: undefined, mode: 'list' }, saved)
  // Only the filter is passed, yet the mode set before stays: a second change is merged into the
  // draft and keeps its id.
  expect(views.upsertDraftView({ filter: '@me' }, saved)).toMatchObject({ id, mode: 'list', filter: '@me' })
  expect(views.tryGetDraftView(saved)?.id).toBe(id)
  expect(reasons).toEqual(['saveDraft'])
  off()

  // The draft of a saved view does not count as the free one.
  expect(views.tryGetDraftView()).toBeUndefined()
  const free = views.upsertDraftView({ project_id: 1, mode: 'table' })
  expect(free.name).toBe('Unsaved view')
  expect(views.upsertDraftView({ mode: 'calendar' })).toBe(free)
  expect(views.query({ _draft: true }).length).toBe(2)
  expect(viewStore.scopedByGlobal().tryGetDraftView()).toBeUndefined()
})

it('knows when somebody else has saved the view of a draft', () => {
  const saved = viewStore.get(1)
  const draft = viewStore.upsertDraftView({ project_id: 1, filter: 'mine' }, saved)
  viewStore.update({ id: 1, name: 'Renamed' })
  expect(viewStore.isOvertaken(draft)).toBe(false)
  // Renaming the view did no harm to the draft, but a new filter does. Changing the draft
  // afterwards must not hide that it was overtaken.
  viewStore.update({ id: 1, filter: 'theirs' })
  expect(viewStore.isOvertaken(viewStore.upsertDraftView({ mode: 'list' }, saved))).toBe(true)
})

it('moves a view in its own list', () => {
  const order = () => viewStore.scopedByProject({ id: 1 }).query().sortBy('position').pluck('id')
  const changed = vi.fn()
  const off = viewStore.on('changed', changed)
  // View 2 stands at position 2 already, so nobody is told of a change.
  viewStore.reorder(viewStore.get(2), 2)
  expect(changed).not.toHaveBeenCalled()
  viewStore.reorder(viewStore.get(2), 4)
  expect(order()).toEqual([1, 3, 4, 2])
  viewStore.reorder(viewStore.get(4), 1)
  expect(order()).toEqual([4, 1, 3, 2])
  expect(viewStore.get(9).position).toBe(1)
  // Each real move is told once, however many views shift to make room.
  expect(changed).toHaveBeenCalledTimes(2)
  off()
})

it('sends nothing but what is changed of a view', async () => {
  const update_view = action(makeView(2, { icon: 'anchor' })) as never
  replaceService('viewsService', { update_view, get_view: (() => ({})) as never })
  await viewActions.update(viewStore.get(2), { icon: 'anchor' })
  expect(sent).toHaveBeenCalledExactlyOnceWith({ view_id: 2, icon: 'anchor' })
})

it('saves a draft as a new view, without what only drafts have', async () => {
  replaceService('viewsService', { create_view: action(makeView(20)) as never })
  replaceService('otherTabs', { tell: () => {} })
  // Of the empty options only `false` and `visible_attributes` are sent, the latter even as an
  // empty list; 0, '', null, [] and {} are dropped.
  const draft = viewStore.upsertDraftView({
    ...makeView(0, { limit_to_ref: false, group_by: { type: 'group_type', id: 7 } }),
    id: undefined,
    mode_options: { a: 0, b: '', c: null, d: [], e: {}, f: false, visible_attributes: [] },
  })
  const saved = await viewActions.createFromLocalView('Mine', draft, false)
  expect(saved).toBe(viewStore.get(20))
  expect(sent).toHaveBeenCalledExactlyOnceWith({
    name: 'Mine',
    public: false,
    icon: null,
    mode: 'kanban',
    mode_options: { f: false, visible_attributes: [] },
    card_ref: null,
    limit_to_ref: true,
    group_by: [{ type: 'group_type', id: 7 }, nothing],
    project_id: 1,
  })
})
