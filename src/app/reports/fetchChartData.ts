/*
 * Gets the data of a report widget, asking again while the server says it is still processing.
 * Widgets of cards need a second stage, in which the cards and then their groups are loaded and
 * the cards are joined to the answer. The caller sets the pace of the polls and can abort through
 * a signal.
 */
import { loadGroupsOf } from '@/app/cross-project-views/loadGroupsOf'
import { quietly } from '@/app/common/records/write'
import { inWords } from '@/app/common/vql/readersDays'
import { services } from '@/app/registry'
import { delay } from '@/store/delay'
import type { ChartData } from './chartData'
import { cardsFilterOf, isOfCards, projectIdOf, type WidgetContent } from './widgets'

export interface Polling {
  /** Milliseconds before the poll of that number, from 0. */
  wait: (poll: number) => number
  /** Asks by scopes even where they name one workspace. */
  byScopes?: boolean
}

/**
 * Waits 500, 750 and 1125 ms and so on; the seventh wait would be about 5695 and is cut to 5000.
 */
export const backingOff: Polling = { wait: (poll) => Math.min(500 * 1.5 ** poll, 5000) }

interface Asking extends Polling {
  refresh: boolean
  signal: AbortSignal
}

async function ask(widget: WidgetContent, refresh: boolean, byScopes?: boolean): Promise<ChartData> {
  const { get_chart_data, get_project_chart_data } = services.reportingService
  const { filter, filter_scopes } = widget
  // The widget's own options come last, so a mode among them replaces "list".
  const options = { ...(isOfCards(widget) && { mode: 'list' }), ...widget.options }
  const asked = { name: widget.chart!.name, options, refresh }
  const project_id = byScopes ? undefined : projectIdOf(filter_scopes)
  // A request for one project carries its id in place of the filter and scopes.
  const request = project_id
    ? get_project_chart_data.prepare({ ...asked, project_id })
    : get_chart_data.prepare({ ...asked, filter, filter_scopes })
  const answer = await quietly<ChartData>(request.post)
  return answer.filter ? { ...answer, filter: inWords(answer.filter) } : answer
}

/** Asks until the server has the answer. Once aborted it sends nothing more, and rejects. */
export async function fetchChartData(widget: WidgetContent, asking: Asking): Promise<ChartData> {
  const { signal, byScopes } = asking
  // Only this first request passes on the wish to refresh; the polls send false.
  let answer = await ask(widget, asking.refresh, byScopes)
  for (let poll = 0; answer.processing; poll++) {
    await delay(asking.wait(poll))
    // An abort during the wait is noticed when the wait ends, before the next request.
    signal.throwIfAborted()
    answer = await ask(widget, false, byScopes)
  }
  // Catches an abort that came during the last request, even if no poll was needed.
  signal.throwIfAborted()
  if (!isOfCards(widget) || answer.error) return answer

  const cards = await services.cardStore.loader().search(cardsFilterOf(widget), widget.filter_scopes)
  await loadGroupsOf(cards)
  signal.throwIfAborted()
  return { ...answer, cards }
}
