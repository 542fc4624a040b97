import { computed, shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'

/** What a public page shows: the record that its address names, or why there is none. */
export function usePublicRecord<Shown>(
  key: () => unknown,
  load: (key: string) => Promise<Shown>,
  { offerSignIn = false } = {},
) {
  const { authentification, currentUser } = useServices()
  const record = shallowRef<Shown>()
  /** With 0 no answer came, which says nothing about the record. */
  const refusal = shallowRef<number>()
  const isClosed = computed(() => refusal.value === 401 || refusal.value === 403)
  const newest = latest()
  const login = () => void authentification.login()

  function refuse({ status }: ApiFailure): void {
    refusal.value = status
    if (status === 401 && offerSignIn) login()
  }

  function open(): void {
    const named = key()
    // The route has no such key while it is being left.
    if (typeof named !== 'string') return
    record.value = refusal.value = undefined
    newest(load(named)).then((answer) => (record.value = answer), refuse)
  }

  watch(key, open, { immediate: true })
  /** For the `PublicPage` around it. */
  const page = computed(() => ({
    loading: !record.value && !refusal.value,
    error: refusal.value ? (isClosed.value ? _('Not authorized') : _('Not found')) : undefined,
    retry: refusal.value === 0 ? open : undefined,
    // Browsers block a window that nobody has pressed a button for.
    signIn: isClosed.value && !live(currentUser).isAuthenticated() ? login : undefined,
  }))
  return { record, page }
}
