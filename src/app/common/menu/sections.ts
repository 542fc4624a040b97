import type { MenuItemSpec } from './types'

/** What is false is not offered. */
export type Section = (MenuItemSpec | false | undefined)[]

/** One menu of several sections, with a line between those that have something to offer. */
export const joinSections = (sections: readonly Section[]): MenuItemSpec[] =>
  sections
    .map((section) => section.filter((item) => !!item))
    .filter((items) => items.length)
    .flatMap((items, index): MenuItemSpec[] => (index ? ['--', ...items] : items))
