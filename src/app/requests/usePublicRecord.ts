import { computed, shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { _ } from '@/app/common/translation'
import type { ApiFailure } from '@/services/apiTypes'
import { useServices } from '@/app/registry'

/** What a public page shows: the record that its address names, or why there is none. */
export function usePublicRecord<Shown>(
  key: () => unknown,
  load: (key: string) => Promise<Shown>,
  { offerSignIn = false } = {},
) {
  const { authentification } = useServices()
  const record = shallowRef<Shown>()
  const error = shallowRef<string>()
  /** No answer came, which says nothing about the record. */
  const isUnanswered = shallowRef(false)
  const newest = latest()

  function refuse({ status }: ApiFailure): void {
    if (status === 0) isUnanswered.value = true
    else if (status === 401 && offerSignIn) authentification.login()
    else error.value = status === 403 ? _('Not authorized') : _('Not found')
  }

  function open(): void {
    const named = key()
    // The route has no such key while it is being left.
    if (typeof named !== 'string') return
    record.value = error.value = undefined
    isUnanswered.value = false
    newest(load(named)).then((answer) => (record.value = answer), refuse)
  }

  watch(key, open, { immediate: true })
  /** For the `PublicPage` around it. */
  const page = computed(() => ({
    loading: !record.value && !error.value,
    error: error.value,
    retry: isUnanswered.value ? open : undefined,
  }))
  return { record, page }
}
