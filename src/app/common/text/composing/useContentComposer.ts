import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { UUIDGenerator } from '../../browser/UUIDGenerator'
import {
  contentComposerOptions,
  type ContentComposerChanges,
  type HandlerChain,
} from './contentComposerOptions'
import { readDraft, useDraftWriter } from './drafts'

/** The listeners are props: a submit answers a promise, and what follows it may come after the composer has gone. */
export interface ContentComposerProps {
  /** The text to start with. Later it is what the text is compared with, and cleared to. */
  content?: string | null
  /** A changed text to go on with, from a host that keeps no drafts. */
  resumed?: string
  options?: ContentComposerChanges
  /** When its promise rejects, the text and the draft stay. Telling the user is up to the host. */
  onSubmit?: (submittedText: string) => unknown
  onEdit?: (editedText: string, contentChanged: boolean) => void
  onCancel?: (cancelledText: string) => void
  onClear?: (clearedText: string) => void
  onDraftChange?: (draftedText: string | null) => void
}

export const handlersOf = (chain: HandlerChain): string[] => chain?.split(/\s+/) ?? []

/** The text of a composer, its draft, and what its buttons do with them. */
export function useContentComposer(props: ContentComposerProps) {
  const ownKey = UUIDGenerator.uuid4()
  const options = computed(() => contentComposerOptions(ownKey, props.options))
  const content = computed(() => props.content ?? '')
  const drafts = useDraftWriter((draft) => props.onDraftChange?.(draft))
  const hasDrafts = () => options.value.draftDelay >= 0

  const text = ref('')
  const isChanged = computed(() => text.value !== content.value)
  const isSubmitting = ref(false)
  /** From then on the draft may be that of the next composer. */
  let isGone = false
  onBeforeUnmount(() => (isGone = true))

  // Another key is another text.
  watch(
    () => options.value.uuid,
    (key) => {
      drafts.flush()
      text.value = (hasDrafts() && readDraft(key)) || props.resumed || content.value
    },
    { immediate: true },
  )

  function saveDraft(delay = 0): void {
    if (hasDrafts() && !isGone) drafts.write(options.value.uuid, isChanged.value ? text.value : null, delay)
  }

  function edit(edited: string): void {
    if (edited !== text.value) {
      text.value = edited
      saveDraft(options.value.draftDelay)
    }
    props.onEdit?.(edited, isChanged.value)
  }

  /** Answers whether the composer still holds just the text that was sent. */
  async function submit(): Promise<boolean> {
    const [sent, key] = [text.value, options.value.uuid]
    // The page may not live to hear the answer.
    drafts.flush()
    isSubmitting.value = true
    try {
      await props.onSubmit?.(sent)
    } finally {
      isSubmitting.value = false
    }
    const isSame = text.value === sent && options.value.uuid === key
    drafts.flush()
    if (hasDrafts() && readDraft(key) === sent) drafts.write(key, null)
    return isSame
  }

  function clear(): void {
    text.value = content.value
    saveDraft()
  }

  function run(name: string, mayClear: boolean): void {
    // What is under way has been kept already, or is in other hands.
    if (name === 'saveDraft') isSubmitting.value || saveDraft()
    else if (name === 'cancel') props.onCancel?.(text.value)
    else if (name === 'clear') {
      // What was typed while the server was asked has not been saved.
      if (mayClear) clear()
      props.onClear?.(text.value)
    }
  }

  /** Answers the fate of the chain's last submit. */
  function triggerHandlers(chain: HandlerChain): Promise<unknown> {
    let submitted = Promise.resolve(true)
    for (const name of handlersOf(chain)) {
      if (name === 'submit') submitted = submit()
      submitted.then(
        (isSame) => run(name, isSame),
        () => {},
      )
    }
    return submitted
  }

  return { options, text, isChanged, isSubmitting, edit, triggerHandlers }
}
