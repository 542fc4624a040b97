/*
 * Builds the presets that pair a translated label with a query over activities: one verb or
 * several, and the records that take part. `ExtensionList` gets a function that makes the list,
 * not a finished array, and the references that several presets share are made once inside that
 * function. The result is also declared as a service, so other code can reach it through the
 * registry.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import type { ActivityRef } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    defaultActivityActions: typeof defaultActivityActions
  }
}

/** A reference matches when it has the listed values; `true` only asks that there is one. */
export interface ActivityQuery {
  verb: string | string[]
  object?: Partial<ActivityRef>
  sub_object?: Partial<ActivityRef>
  /**
   * Of an origin only its presence can be asked, while a target can also be compared by its
   * values.
   */
  origin?: true
  target?: Partial<ActivityRef> | true
}

export interface ActivityActionPreset {
  display_name: string
  queryParams: ActivityQuery
}

const preset = (display_name: string, queryParams: ActivityQuery) => ({ display_name, queryParams })

/** The kinds of activity by which a journal can be filtered. */
export const defaultActivityActions = new ExtensionList<ActivityActionPreset[]>(() => {
  // Each reference has a type and nothing else, so `card` is `{ type: 'Card' }` and stands for no
  // particular record. The names on the left are bound by position and must keep the order of the
  // types on the right.
  const [card, group, field, model] = ['Card', 'CardGroup', 'Attribute', 'CardModel'].map((type) => ({
    type,
  }))
  // Shared by the presets for assigning and attaching, which spread it and differ only in the type
  // of their `sub_object`.
  const fieldOfCard = { verb: 'UPDATE', object: field, target: card }
  return [
    preset(_('Created cards'), { verb: 'CREATE', object: card }),
    preset(_('Updated cards'), { verb: 'UPDATE', object: card }),
    preset(_('Moved cards'), { verb: 'MOVE', object: card }),
    preset(_('Archived/Restored cards'), { verb: ['ARCHIVE', 'RESTORE'], object: card }),
    preset(_('Deleted cards'), { verb: 'DELETE', object: card }),
    preset(_('Assigned to cards'), { ...fieldOfCard, sub_object: { type: 'User' } }),
    preset(_('Attached files on cards'), { ...fieldOfCard, sub_object: { type: 'File' } }),
    preset(_('Commented on cards'), { verb: 'CREATE', object: { type: 'CardComment' } }),
    preset(_('Changed card state'), { verb: 'UPDATE', object: card, origin: true, target: true }),
    preset(_('Changed card type'), { verb: 'UPDATE', object: card, target: model }),
    preset(_('Deleted card type'), { verb: 'DELETE', object: model }),
    preset(_('Created groups'), { verb: 'CREATE', object: group }),
    preset(_('Updated groups'), { verb: 'UPDATE', object: group }),
    preset(_('Archived/Restored groups'), { verb: ['ARCHIVE', 'RESTORE'], object: group }),
    preset(_('Deleted groups'), { verb: 'DELETE', object: group }),
    preset(_('Join/Leave workspaces'), { verb: ['JOIN', 'LEFT'] }),
  ]
})
