import { useEventListener } from '@vueuse/core'
import { computed, nextTick, onBeforeUnmount, ref, watch } from 'vue'
import { services } from '@/app/registry'
import { useScreen } from '@/app/screen'
import { readLocal, writeLocal } from '../../browser/localValue'
import { UUIDGenerator } from '../../browser/UUIDGenerator'
import { whenNobodyTypes } from '../../layers/typing'
import { dropPicked, holdPicked, lacksPicked } from '../../rich-text/pictures/pickedPictures'
import { _ } from '../../translation'
import {
  contentComposerOptions,
  type ContentComposerChanges,
  type HandlerChain,
} from './contentComposerOptions'
import { formerKey, originKey, replaceDraft, useDraftWriter } from './drafts'
import { askWhoseText } from './whoseText'

/** The listeners are props: a submit answers a promise, and what follows it may come after the composer has gone. */
export interface ContentComposerProps {
  /**
   * The text that is stored, none for a new one. The composer starts with it, follows it until something is typed,
   * compares with it and clears to it. When it has changed since the typing began, a submit asks whose text stays.
   */
  content?: string | null
  /** Brings `content` up to date before a submit. When its promise rejects, the text stays. */
  refresh?: () => Promise<unknown>
  /** A changed text to go on with, from a host that keeps no drafts. */
  resumed?: string
  options?: ContentComposerChanges
  /** The host keeps what is sent, also through a reload. A draft of it would be sent as another one. */
  keepsSent?: boolean
  /** When its promise rejects, the text and the draft stay. Telling the user is up to the host. */
  onSubmit?: (submittedText: string) => unknown
  /** After the last submit, once nobody types or picks something, unless the text has changed since. */
  onSaved?: () => void
  onEdit?: (editedText: string, contentChanged: boolean) => void
  onCancel?: (cancelledText: string) => void
  onClear?: (clearedText: string) => void
}

export const handlersOf = (chain: HandlerChain): string[] => chain?.split(/\s+/) ?? []

/** The text of a composer, its draft, and what its buttons do with them. */
export function useContentComposer(props: ContentComposerProps, root: () => HTMLElement | null) {
  const ownKey = UUIDGenerator.uuid4()
  const options = computed(() => contentComposerOptions(ownKey, props.options))
  const content = computed(() => props.content ?? '')
  const drafts = useDraftWriter(() => props.content == null)
  const hasDrafts = () => options.value.draftDelay >= 0

  const text = ref('')
  const isChanged = computed(() => text.value !== content.value)
  const isSaving = ref(false)
  /** New texts leave the field when they are sent: what is typed from then on is the next one. */
  const sending = ref<string[]>([])
  const isSubmitting = computed(() => isSaving.value || sending.value.length > 0)
  /** There is nothing else to send until the answer comes. */
  const isBlocked = computed(() => isSaving.value || (isSubmitting.value && !isChanged.value))
  useScreen().on('collectTexts', (texts) => {
    if (isChanged.value) texts.push(text.value)
  })
  /** The stored text that the typing began from. It is kept beside the draft. */
  let origin = ''
  /** From then on the draft may be that of the next composer. */
  let isGone = false
  onBeforeUnmount(() => (isGone = true))

  // Another key is another text.
  watch(
    () => options.value.uuid,
    (key) => {
      drafts.flush()
      const typed = (hasDrafts() && drafts.open(key)) || props.resumed
      origin = typed ? readLocal(originKey(key), content.value) : content.value
      text.value = typed || content.value
    },
    { immediate: true },
  )

  // What shows while a save is under way may be taken back.
  watch([content, isSubmitting], ([stored]) => {
    if (!isSubmitting.value && text.value === origin) text.value = origin = stored
  })

  function saveDraft(delay = 0): void {
    if (!hasDrafts() || isGone) return
    // Another tab may have saved its draft of the same text, and dropped both.
    beginFrom(origin)
    drafts.write(options.value.uuid, isChanged.value ? text.value : null, delay)
  }

  function beginFrom(stored: string): void {
    origin = stored
    // Nobody else knows a key that was made up here, and a new text has no other to begin from.
    if (text.value !== stored && props.options?.uuid && props.content != null)
      writeLocal(originKey(options.value.uuid), stored)
  }

  function edit(edited: string): void {
    if (edited !== text.value) {
      const isFirst = text.value === origin
      text.value = edited
      if (isFirst) beginFrom(origin)
      saveDraft(options.value.draftDelay)
    }
    props.onEdit?.(edited, isChanged.value)
  }

  /** Words of somebody else are not overwritten unseen. */
  async function reconcile(): Promise<void> {
    const stored = content.value
    const choice = await askWhoseText(text.value, stored)
    if (choice === 'edit') beginFrom(stored)
    if (choice === 'theirs')
      for (const name of [hasDrafts() ? 'saveDraft' : 'clear', 'cancel']) run(name, true)
    if (choice !== 'mine') throw new Error('The text is not to be saved now')
  }

  async function refresh(): Promise<void> {
    if (!props.refresh) return
    drafts.flush()
    isSaving.value = true
    try {
      await props.refresh()
      await nextTick()
    } finally {
      isSaving.value = false
    }
  }

  /** The refused texts that stand in front of what was typed since. */
  let returned = ''
  function takeBack(key: string, refused: string): void {
    if (isGone || options.value.uuid !== key) return
    drafts.flush()
    if (hasDrafts()) replaceDraft(key, refused, null)
    const join = (...parts: string[]) => parts.filter(Boolean).join('\n\n')
    const former = `${text.value}\n\n`.startsWith(`${returned}\n\n`) ? returned : ''
    const typed = text.value.slice(former.length).trimStart()
    returned = join(former, refused)
    edit(join(returned, typed))
    saveDraft()
  }

  const isPicking = () =>
    !isGone && (!!root()?.querySelector('[aria-expanded="true"]') || lacksPicked(options.value.data))

  /** A picture can't follow a text that has gone. Answers what is to hear whether it has. */
  async function askForMissing(): Promise<(hasGone: boolean) => void> {
    const { data } = options.value
    const isEmpty = props.content == null && !text.value.trim()
    if (isEmpty || !lacksPicked(data)) return () => {}
    await services.swalService.confirm({
      title: _('Save without the file?'),
      text: _('It is not in your text yet.'),
      confirmButtonText: _('Save'),
    })
    return holdPicked(data)
  }

  /** Answers whether nothing has been typed since. */
  async function submit(): Promise<boolean> {
    const pressedAt = performance.now()
    const settlePicked = await askForMissing()
    const saving = save(pressedAt)
    saving.then(
      () => settlePicked(true),
      () => settlePicked(false),
    )
    return saving
  }

  async function save(pressedAt: number): Promise<boolean> {
    if (isChanged.value) await refresh()
    if (isChanged.value && content.value !== origin) await reconcile()
    const [sent, key] = [text.value, options.value.uuid]
    // The page may not live to hear the answer.
    drafts.flush()
    const isNew = props.content == null
    if (isNew) {
      sending.value.push(sent)
      drafts.leave()
      edit('')
    } else isSaving.value = true
    // Later, it may be that of the next text, which may have the same words.
    const dropDraft = () => hasDrafts() && replaceDraft(key, sent, null)
    if (props.keepsSent) dropDraft()
    try {
      await props.onSubmit?.(sent)
      if (!isNew) beginFrom(sent)
    } catch (failure) {
      if (isNew) takeBack(key, sent)
      throw failure
    } finally {
      if (isNew) sending.value.splice(sending.value.indexOf(sent), 1)
      else isSaving.value = false
    }
    drafts.flush()
    if (!props.keepsSent) dropDraft()
    const isSame = () => text.value === (isNew ? '' : sent) && options.value.uuid === key
    const close = () => !isGone && isSame() && !isSubmitting.value && props.onSaved?.()
    // Fast servers answer between two letters. But who sends a text that was there before is done with it.
    if (isSame()) whenNobodyTypes(close, isPicking, isNew ? 0 : pressedAt)
    return isSame()
  }

  function clear(): void {
    text.value = content.value
    beginFrom(content.value)
    saveDraft()
  }

  // Another tab goes on with this very draft, has sent it or given it up.
  useEventListener('storage', ({ key, oldValue, newValue }) => {
    if (key !== options.value.uuid || oldValue !== JSON.stringify(text.value)) return
    if (!newValue) {
      // It may be back by now, refused: then it is the other tab's.
      drafts.leave()
      return clear()
    }
    // Of a stored text, the other tab may have begun a version of its own: that takes no word away here.
    const former = props.content == null ? '"' : oldValue.slice(0, -1)
    const goesOn = newValue.startsWith(former) || readLocal(formerKey(key), '') === text.value
    if (hasDrafts() && goesOn) text.value = drafts.open(key)
  })

  function run(name: string, mayClear: boolean): void {
    if (name === 'saveDraft') {
      // What is under way has been kept already, or is in other hands.
      if (!isSubmitting.value) saveDraft()
    } else if (name === 'cancel') {
      // Until the answer is there, the text shows nowhere else.
      if (!isSubmitting.value) props.onCancel?.(text.value)
    } else if (name === 'clear') {
      // What was typed while the server was asked has not been saved.
      if (mayClear) clear()
      props.onClear?.(text.value)
    }
  }

  /** Answers the fate of the chain's last submit. */
  function triggerHandlers(chain: HandlerChain): Promise<unknown> {
    let submitted = Promise.resolve(true)
    const names = handlersOf(chain)
    if (names.includes('clear') && !names.includes('submit')) dropPicked(options.value.data)
    for (const name of names) {
      if (name === 'submit') submitted = submit()
      submitted.then(
        (isSame) => run(name, isSame),
        () => {},
      )
    }
    return submitted
  }

  return { options, text, isChanged, isBlocked, isSubmitting, sending, edit, triggerHandlers }
}
