import { shallowRef, watch, type ShallowRef } from 'vue'
import { latest } from '@/app/common/latest'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { isPassing, type LoadFailure } from '@/store'

interface FrameSource<Held> {
  /** What the route has found. */
  first: Held | null
  store: { tryGet(id: number): Held | null | undefined }
  load(): Promise<Held>
  /** Runs before the user is led away from a record that can't be had. */
  onMissing?(): void
}

/** The record around which a frame stands. It is read again when the connection returns; without it the user leaves. */
export function useFrameRecord<Held extends { id: number }>(
  screen: Screen,
  source: FrameSource<Held>,
): ShallowRef<Held | null> {
  const { authentification, connectivity, currentUser, router, swalService } = useServices()
  const record = shallowRef<Held | null>(null) as ShallowRef<Held | null>

  function take(found: Held | null): void {
    record.value = found
    if (found) return
    if (!connectivity.offline && !currentUser.isAuthenticated()) return void signIn()
    void swalService.error(_('This team does not exist or is not available offline!'))
    source.onMissing?.()
    void router.replace('/')
  }

  async function signIn(): Promise<void> {
    await authentification.login()
    if (screen.ended) return
    await (currentUser.isAuthenticated() ? router.reload() : router.replace('/'))
  }

  const newest = latest()
  const keepOrLose = (failure: LoadFailure) => (isPassing(failure) ? record.value : null)
  const reload = () => void newest(source.load().catch(keepOrLose)).then(take)
  connectivity.watch(screen, reload, undefined, false)
  screen.whenEnded(() => newest.cancel())
  take(source.first)

  // The stores drop what the user only visits, and hold it as a new record after the next answer.
  watch(
    () => record.value && live(source.store).tryGet(record.value.id),
    (stored) => stored && (record.value = stored),
  )
  return record
}
