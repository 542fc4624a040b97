/*
 * Keeps the state and the data of one widget while its chart is fetched. fetchData cancels what is
 * under way, checks the widget and starts run, now or later. The timer and the controller are
 * shared with stop, which therefore silences both a waiting fetch and a running one.
 */
import { onScopeDispose, shallowRef } from 'vue'
import { alerting } from '@/app/common/records/write'
import type { ApiFailure } from '@/services/apiTypes'
import type { ChartData } from './chartData'
import { backingOff, fetchChartData } from './fetchChartData'
import { missingReqs, type WidgetContent } from './widgets'

export type WidgetState = 'loading' | 'incomplete' | 'interrupted' | 'answered'

/** The data of a widget. Only the newest fetch is heard, and none after the screen has gone. */
export function useChartData(widget: () => WidgetContent, polling = backingOff) {
  const state = shallowRef<WidgetState>('loading')
  const answer = shallowRef<ChartData>()
  let running: AbortController | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop(): void {
    clearTimeout(timer)
    running?.abort()
  }
  onScopeDispose(stop)

  async function run(refresh: boolean): Promise<void> {
    // Each run keeps its own signal, as the shared variable may hold a newer controller by the
    // time this one fails.
    const { signal } = (running = new AbortController())
    try {
      answer.value = await fetchChartData(widget(), { ...polling, refresh, signal })
      state.value = 'answered'
    } catch (failure) {
      // By then the state belongs to the newer fetch, and a cancellation is no failure to report.
      if (signal.aborted) return
      state.value = 'interrupted'
      alerting()(failure as ApiFailure)
    }
  }

  function fetchData({ refresh = true, delay = 0 } = {}): void {
    stop()
    answer.value = undefined
    state.value = missingReqs(widget()) ? 'incomplete' : 'loading'
    if (state.value === 'incomplete') return
    if (delay) timer = setTimeout(() => void run(refresh), delay)
    else void run(refresh)
  }

  return { state, answer, fetchData, stop }
}
