import { shallowReactive, shallowRef } from 'vue'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import type { Screen } from '@/app/screen'

declare module '@/app/registry' {
  interface Services {
    navSidebar: NavSidebarState
  }
}

/** One sidebar on the page. */
export interface Sidebar {
  /** It takes its width. On a phone, it then lies over the page. */
  opened: boolean
  /** A page's own sidebar that is narrowed. */
  collapsed: boolean
  /** A narrowed one that shows in full while the pointer rests on it. */
  hovered: boolean
}

const foldedKey = 'nav-sidebar:collapsed-lists'
/** Lists whose key begins like this are folded until the user unfolds them. */
const isFoldedByDefault = (key: string) => key.startsWith('-')

/** What all sidebars share: whether the global one shows, which are open on a phone, and which lists are folded. */
export class NavSidebarState {
  readonly sidebars = shallowReactive(new Set<Sidebar>())
  defaultVisibility = false
  boundedToScope = false
  private readonly visibility = shallowRef(false)
  private readonly covering = shallowRef(false)
  /** The lists that are not as they are by default. */
  private readonly touchedLists = shallowRef(readLocal<string[]>(foldedKey, []))

  // The global sidebar

  get visible(): boolean {
    return this.visibility.value
  }

  hide(): void {
    this.visibility.value = false
  }

  show(): void {
    this.visibility.value = true
  }

  setDefaultVisibility(visible: boolean): void {
    this.defaultVisibility = visible
    if (visible && !this.boundedToScope) this.show()
  }

  /** As before anybody has signed in. */
  reset(): void {
    this.defaultVisibility = false
    if (!this.boundedToScope) this.hide()
    this.touchedLists.value = []
  }

  /** Lets a screen decide for as long as it lasts. A hidden sidebar shows only by force. */
  visibilityBoundToScope(screen: Screen, visible: boolean, forceVisible = false): void {
    if (visible && !this.visible && !forceVisible) return
    this.visibility.value = visible
    this.boundedToScope = true
    screen.whenEnded(() => {
      this.visibility.value = this.defaultVisibility
      this.boundedToScope = false
    })
  }

  // On a phone

  /** Whether sidebars lie over the page, which is dimmed and out of reach meanwhile. */
  get isOverPage(): boolean {
    return this.covering.value
  }

  isOpened(sidebar?: Sidebar): boolean {
    return this.those(sidebar).some(({ opened }) => opened)
  }

  open(sidebar?: Sidebar): void {
    this.covering.value = true
    for (const each of this.those(sidebar)) each.opened = true
  }

  close(sidebar?: Sidebar): void {
    this.covering.value = false
    for (const each of this.those(sidebar)) each.opened = false
  }

  toggle(sidebar?: Sidebar): void {
    if (this.isOpened(sidebar)) this.close(sidebar)
    else this.open(sidebar)
  }

  /** When a phone is turned or a window resized: sidebars stand beside a wide page, and are away from a narrow one. */
  fitScreen(isSmall: boolean): void {
    this.covering.value = false
    for (const sidebar of this.sidebars) {
      sidebar.opened = !isSmall
      if (isSmall) sidebar.collapsed = false
    }
  }

  // Lists that can be folded

  get collapsedLists(): readonly string[] {
    return this.touchedLists.value
  }

  hasListExpandedKey(key: string): boolean {
    return isFoldedByDefault(key)
  }

  isListCollapsed(key: string): boolean {
    return this.collapsedLists.includes(key) !== isFoldedByDefault(key)
  }

  collapseList(key: string): void {
    if (!this.isListCollapsed(key)) this.turnList(key)
  }

  expandList(key: string): void {
    if (this.isListCollapsed(key)) this.turnList(key)
  }

  private turnList(key: string): void {
    const others = this.collapsedLists.filter((other) => other !== key)
    this.touchedLists.value = others.length < this.collapsedLists.length ? others : [...others, key]
    writeLocal(foldedKey, this.touchedLists.value)
  }

  private those(sidebar?: Sidebar): Sidebar[] {
    return sidebar ? [sidebar] : [...this.sidebars]
  }
}
