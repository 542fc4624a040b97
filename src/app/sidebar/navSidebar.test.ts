/*
 * Exercises the state that the sidebars share: folded lists that outlive a restart, a global
 * sidebar ruled by screens, and sidebars opened on a phone. A restart is played by making a second
 * NavSidebarState over the same stubbed storage.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { Screen } from '@/app/screen'
import { NavSidebarState } from './navSidebar'

const saved = new Map<string, string>()
const setItem = vi.fn((key: string, value: string) => saved.set(key, value))
vi.stubGlobal('localStorage', { getItem: (key: string) => saved.get(key) ?? null, setItem })
let navSidebar: NavSidebarState

beforeEach(() => {
  saved.clear()
  // Forgets the recorded calls only; setItem goes on writing to the map.
  vi.clearAllMocks()
  navSidebar = new NavSidebarState()
})

it.each([
  { key: 'favorites', foldedAtFirst: false },
  { key: '-team', foldedAtFirst: true },
])('a list named $key keeps its state over a restart', ({ key, foldedAtFirst }) => {
  const turn = (folded: boolean) => (folded ? navSidebar.collapseList(key) : navSidebar.expandList(key))
  expect(navSidebar.isListCollapsed(key)).toBe(foldedAtFirst)
  // Asking for the state that the list already has must write nothing.
  turn(foldedAtFirst)
  expect(setItem).not.toHaveBeenCalled()
  turn(!foldedAtFirst)
  expect(new NavSidebarState().isListCollapsed(key)).toBe(!foldedAtFirst)
  turn(foldedAtFirst)
  // Back at its default, the key leaves the stored list, which holds deviations only.
  expect(new NavSidebarState().collapsedLists).toEqual([])
})

it('a screen decides whether the global sidebar shows, until it ends', () => {
  const [timid, hiding, forcing] = [new Screen(), new Screen(), new Screen()]
  navSidebar.visibilityBoundToScope(timid, true)
  expect(navSidebar.visible).toBe(false)

  navSidebar.visibilityBoundToScope(hiding, false)
  // While a screen is bound, the default is merely remembered; it takes effect once that screen
  // ends.
  navSidebar.setDefaultVisibility(true)
  expect(navSidebar.visible).toBe(false)
  hiding.end()
  expect(navSidebar.visible).toBe(true)

  navSidebar.setDefaultVisibility(false)
  navSidebar.hide()
  navSidebar.visibilityBoundToScope(forcing, true, true)
  expect(navSidebar.visible).toBe(true)
  forcing.end()
  expect(navSidebar.visible).toBe(false)
})

it('frees the page when a phone is turned with the sidebar open', () => {
  const sidebar = { opened: false, collapsed: false, hovered: false }
  navSidebar.sidebars.add(sidebar)
  navSidebar.open()
  navSidebar.fitScreen(false)
  expect([navSidebar.isOverPage, sidebar.opened]).toEqual([false, true])
})
