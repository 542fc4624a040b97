import { ref } from 'vue'
import { lazy } from '../../lazy'

/** Counts how often its code has failed to arrive. */
export const failedLoads = ref(0)

// Not fetched ahead: it is large, and without a connection the Markdown editor takes its place.
export const LazyRichTextEditor = lazy(
  () =>
    import('../../rich-text/RichTextEditor.vue').catch((failure: unknown) => {
      failedLoads.value++
      throw failure
    }),
  { offline: false },
)
