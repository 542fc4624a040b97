import { _ } from '../../translation'

/** Ends a save: closes the composer when asked, and shows the next text, if there is one. */
export type SaveDone = (mustHide?: boolean, newText?: string) => void

/** Returns the text, or the part of it that was not saved. `letGo` runs once that is saved or given up. */
export type SaveRefused = (text?: string, letGo?: () => void) => void

export interface TextComposerOptions {
  /**
   * Saves the text, and says `done` or `refused`: until then, for a few seconds at most, the same text is not saved
   * again. `done` may come before the server has answered. `refused`, also when it follows, returns the text to
   * whoever types here next.
   */
  saveChange(event: Event | undefined, text: string, done: SaveDone, refused: SaveRefused): void
  cancelChange(event: Event | undefined, done: () => void): void
  /** At each key that the composer does not handle, with the text before that key. */
  onEdit?(event: KeyboardEvent, text: string): void
  /** Keeps a draft; null drops it. Without a keeper, texts are kept until the page closes. */
  saveDraft?(text: string | null, then?: () => void): void
  saveOn: {
    enter: boolean
    shiftEnter: boolean
    tab: boolean
    clickOutside: boolean
    /** Elements in which a press saves. */
    clickElArray?(element: HTMLElement): Element[]
  }
  cancelOn: { escape: boolean; tab: boolean; clickOutside: boolean }
  /** When the composer closes. */
  hideOn: { cancel: boolean; save: boolean }
  /** When the initial text comes back. */
  resetOn: { cancel: boolean; save: boolean }
  rows: number
  saveBtn: boolean
  cancelBtn: boolean
  saveBtnLabel: string
  cancelBtnLabel: string
  saveBtnIcon?: string
  selectOnFocus: boolean
  markdownSupport: boolean
  /** Blank texts may be saved. */
  emptyInput: boolean
  placeholder?: string
  expandableInput: boolean
  inputType: 'textarea' | 'input'
  /** Names what is written here. A text left unsaved comes back in the next composer of that name. */
  uuid: string
  /** Shows a changed initial text as long as nothing has been typed. */
  watchingInitValue: boolean
}

type Group = 'saveOn' | 'cancelOn' | 'hideOn' | 'resetOn'

/** What a host says about its composer. Everything else stays as it is. */
export type ComposerChanges = Partial<Omit<TextComposerOptions, Group>> & {
  [Name in Group]?: Partial<TextComposerOptions[Name]>
}

export const defaultOptions = (uuid: string): TextComposerOptions => ({
  saveChange: (_event, _text, done) => done(),
  cancelChange: (_event, done) => done(),
  saveOn: { enter: true, shiftEnter: false, tab: false, clickOutside: false },
  cancelOn: { escape: true, tab: false, clickOutside: true },
  hideOn: { cancel: true, save: false },
  resetOn: { cancel: true, save: true },
  rows: 2,
  saveBtn: true,
  cancelBtn: true,
  saveBtnLabel: _('Save'),
  cancelBtnLabel: _('Cancel'),
  selectOnFocus: true,
  markdownSupport: false,
  emptyInput: false,
  expandableInput: true,
  inputType: 'textarea',
  uuid,
  watchingInitValue: false,
})

/** Adds and replaces options; one that the host no longer names keeps its last value. */
export function applyOptions(options: TextComposerOptions, changes: ComposerChanges): void {
  const { saveOn, cancelOn, hideOn, resetOn, ...others } = changes
  Object.assign(options, others)
  Object.assign(options.saveOn, saveOn)
  Object.assign(options.cancelOn, cancelOn)
  Object.assign(options.hideOn, hideOn)
  Object.assign(options.resetOn, resetOn)
}
