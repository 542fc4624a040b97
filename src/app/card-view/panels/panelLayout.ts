import type { ContainerLayout } from '@/services/records'

export interface TabPlace {
  section: number
  /** Begins a section of its own in front of that one. */
  isNew?: boolean
  /** The tab that follows; none at the end of the section. */
  before?: string
}

/**
 * The tabs of a card, by name, in their sections: as they were arranged, with the containers of fields that nobody has
 * placed yet at the end.
 */
export function completeLayout(
  saved: ContainerLayout | undefined,
  containers: readonly string[],
): ContainerLayout {
  const sections = (saved ?? []).map((names) => [...new Set(names)])
  const placed = new Set(sections.flat())
  const others = [...new Set(containers)].filter((name) => !placed.has(name))
  if (!others.length) return sections
  return [...sections.slice(0, -1), [...(sections.at(-1) ?? []), ...others]]
}

/** A section that the tab leaves empty is gone. The last one stays: no layout at all would bring every tab back. */
export function removeTab(layout: ContainerLayout, name: string): ContainerLayout {
  const sections = layout
    .map((names) => names.filter((other) => other !== name))
    .filter((names) => names.length)
  return sections.length ? sections : [[]]
}

/** Sections that the tab leaves empty are gone. */
export function moveTab(
  layout: ContainerLayout,
  name: string,
  { section, isNew, before }: TabPlace,
): ContainerLayout {
  const sections = layout.map((names) => names.filter((other) => other !== name))
  if (isNew) sections.splice(section, 0, [name])
  else {
    const names = sections[Math.min(section, sections.length - 1)]
    const place = before === undefined ? -1 : names.indexOf(before)
    names.splice(place < 0 ? names.length : place, 0, name)
  }
  return sections.filter((names) => names.length)
}
