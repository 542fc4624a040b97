import type { MenuItemSpec } from './types'

/** An item that somebody else adds to the menu of a record. */
export interface AddedMenuItem<Subject> {
  title: string
  icon?: string
  /** False: cannot be used while disconnected. */
  offline?: boolean
  enabled?: (subject: Subject) => boolean
  execute: (subject: Subject) => unknown
}

export const addedItems = <Subject>(added: AddedMenuItem<Subject>[], subject: Subject): MenuItemSpec[] =>
  added
    .filter(({ enabled }) => enabled?.(subject) ?? true)
    .map(({ title, icon = 'puzzle-piece', offline, execute }) => ({
      label: title,
      icon,
      offline,
      action: () => execute(subject),
    }))
