import { h, type VNodeChild } from 'vue'
import { Icon } from '../../icons'
import type { EditorData, EditorType } from '../../rich-text/types'
import { _ } from '../../translation'

export type EditorName = 'markdown' | 'richText'

/** Any of "submit", "clear", "cancel" and "saveDraft", with blanks between. What follows a submit waits for its success. */
export type HandlerChain = string | null | undefined

export interface ContentComposerButton {
  label: string
  class?: string | null
  /** The face, when it isn't the label. */
  content?: (() => VNodeChild) | null
  on: HandlerChain
  /** What the button is while the text is as it was. */
  whenTextChange?: { disabled?: boolean; hide?: boolean } | null
}

export interface ContentComposerOptions {
  data: EditorData
  type: EditorType
  defaultActiveEditor?: EditorName | null
  /** Milliseconds from the last change to the writing of the draft. Below 0 there are no drafts. */
  draftDelay: number
  placeholder?: string | null
  /** The key of the draft. */
  uuid: string
  /** A selector: clicks in such an ancestor are not outside. */
  container?: string | null
  /** `blur` runs at a click outside. */
  on: { blur?: HandlerChain } | null
  buttons: ContentComposerButton[]
}

/** What a host says. Its first button changes "Save", its second one "Cancel". */
export type ContentComposerChanges = Partial<Omit<ContentComposerOptions, 'buttons'>> & {
  buttons?: Partial<ContentComposerButton>[] | null | false
}

const isPlain = (value: unknown): value is Record<string, unknown> =>
  Array.isArray(value) || (!!value && Object.getPrototypeOf(value) === Object.prototype)

/** A copy, in which lists are merged item by item as objects are. */
function merged(base: unknown, changes: unknown): unknown {
  if (!isPlain(changes)) return changes === undefined ? base : changes
  const result = Object.assign(Array.isArray(changes) ? [] : {}, isPlain(base) && base) as typeof changes
  for (const [key, value] of Object.entries(changes)) result[key] = merged(result[key], value)
  return result
}

export function contentComposerOptions(
  uuid: string,
  changes: ContentComposerChanges = {},
): ContentComposerOptions {
  const defaults: ContentComposerOptions = {
    data: {},
    type: 'default',
    draftDelay: -1,
    uuid,
    on: { blur: 'saveDraft cancel' },
    buttons: [
      { label: _('Save'), class: 'button primary', on: 'submit clear' },
      {
        label: _('Cancel'),
        class: 'icon-button',
        content: () => h(Icon, { name: 'bi-x-lg' }),
        on: 'clear cancel',
      },
    ],
  }
  const options = merged(defaults, changes) as ContentComposerOptions
  return Array.isArray(options.buttons) ? options : { ...options, buttons: [] }
}
