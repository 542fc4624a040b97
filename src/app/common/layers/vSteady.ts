import type { ObjectDirective } from 'vue'

declare global {
  interface Element {
    /** Keeps focus and scroll positions, but not in every browser yet. */
    moveBefore?: (node: Node, before: Node | null) => void
  }
}

/**
 * A colleague moves what somebody is writing or reading in, within the list that has this directive: the focus, the
 * cursor and the scroll positions go along.
 */
export const vSteady: ObjectDirective<HTMLElement> = {
  created(list) {
    const scrollers = new Set<Element>()
    const note = ({ target }: Event) => scrollers.add(target as Element)
    list.addEventListener('scroll', note, { capture: true, passive: true })

    const insert = list.insertBefore.bind(list)
    list.insertBefore = <Child extends Node>(node: Child, before: Node | null): Child => {
      if (node.parentNode !== list) return insert(node, before)
      const focused = document.activeElement as HTMLElement
      const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!
      const positions = [...scrollers]
        .filter((scroller) => node.contains(scroller))
        .map((scroller) => [scroller, scroller.scrollLeft, scroller.scrollTop] as const)

      if (list.moveBefore) list.moveBefore(node, before)
      else insert(node, before)

      for (const [scroller, left, top] of positions) scroller.scrollTo({ left, top, behavior: 'instant' })
      if (!node.contains(focused)) return node
      focused.focus({ preventScroll: true })
      // Inputs remember their cursor.
      if (focused.isContentEditable)
        getSelection()!.setBaseAndExtent(anchorNode!, anchorOffset, focusNode!, focusOffset)
      return node
    }
  },
}
