export type { ComposerChanges, SaveDone, SaveRefused, TextComposerOptions } from './composing/composerOptions'
export { default as ContentComposer } from './composing/ContentComposer.vue'
export type {
  ContentComposerButton,
  ContentComposerChanges,
  EditorName,
} from './composing/contentComposerOptions'
export { default as ContentEditor } from './composing/ContentEditor.vue'
export { default as DraftNotice } from './composing/DraftNotice.vue'
export { keepDraft, readDraft } from './composing/drafts'
export { default as MarkdownText } from './MarkdownText.vue'
export { default as TextComposer } from './composing/TextComposer.vue'
export { vGrow } from './composing/vGrow'
