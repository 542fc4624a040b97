import { getOverflowAncestors, size } from '@floating-ui/dom'

const lowest = 200

/** For popovers placed by Floating UI: as high as the outermost area that they scroll with, but never tiny. */
export const popupPositionModifier = size({
  apply({ elements: { floating } }) {
    const container = getOverflowAncestors(floating).findLast((area) => area instanceof Element)
    const height = container?.getBoundingClientRect().height ?? window.innerHeight
    floating.style.maxHeight = `${Math.max(lowest, height)}px`
  },
})
