import { whenever } from '@vueuse/core'
import { onMounted, type Ref } from 'vue'
import { isAboutComment } from '@/app/activities/references'
import { scrollAreaOf } from '@/app/common/browser/scrollAreaOf'
import { useServices } from '@/app/registry'
import type { Activity, ActivityRef } from '@/services/records'
import { useCardView } from '../view/useCardView'

/** From the inbox, a card opens at what the user has not read of its conversation. */
export function openAtNews(stream: Ref<HTMLElement | null>): void {
  const view = useCardView()
  const { notifications, router } = useServices()
  if (router.currentRoute.value.name !== 'inbox') return
  const unread = notifications.store.scopedForCard(view.target!).query().toArray() as Activity[]
  // In a stream, a comment stands for the activity that tells of it.
  const ids = unread.map((news) => String(isAboutComment(news) ? (news.object as ActivityRef).id : news.id))

  function show(): void {
    const lines = [...stream.value!.querySelectorAll<HTMLElement>('.activities-line')]
    const first = lines.find(({ dataset }) => ids.includes(dataset.id!))
    // Who has begun to read elsewhere stays there.
    if (first && !scrollAreaOf(first)?.scrollTop) first.scrollIntoView()
  }
  const hasCome = () => view.streamLoading?.state === 'loaded'
  onMounted(() => whenever(hasCome, show, { immediate: true, once: true, flush: 'post' }))
}
