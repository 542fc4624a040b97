import type { Node } from 'prosemirror-model'
import type { EditorSetup } from './createEditor'
import { mentionCandidates } from './mentions/mentionCandidates'
import type { RichTextView } from './types'

declare module '@/app/registry' {
  interface Services {
    richTextService: typeof richTextService
  }
}

/** Editors for those who have an element and no template. */
export const richTextService = {
  /** Fetches the editor's code at its first call. */
  createEditor: async (element: HTMLElement, setup: EditorSetup): Promise<RichTextView> =>
    (await import('./createEditor')).createEditor(element, setup),
  buildMemtionsData: mentionCandidates,
  fromMarkdown: (view: RichTextView, text?: string | null): Node => view.reader.parse(text ?? ''),
  toMarkdown: (view: RichTextView): string => view.writer.serialize(view.state.doc),
}
