import { promiseTimeout } from '@vueuse/core'
import { services } from '@/app/registry'

/** Takes from the address what opened a dialog, once that has ended. A dialog that ends with true leads elsewhere. */
export async function clearHashAfter(dialog: Promise<unknown>, hash: string): Promise<void> {
  const { router } = services
  const { path } = router.currentRoute.value
  let next = path
  const off = router.beforeEach((to) => void (next = to.path))
  const isLeaving = (await dialog.catch(() => false)) === true
  // Who has copied a workspace is on the way to the copy, and would be kept here.
  await promiseTimeout(0)
  off()
  const { hash: shown, query } = router.currentRoute.value
  if (!isLeaving && next === path && shown === hash) await router.replace({ query, hash: '' })
}
