/*
 * Keeps one reactive list of lines about server work and failures, and shows it in an area of its
 * own on the page. Showing adds a line, hiding removes by label, closing removes one line, and the
 * end of the session empties the list.
 */
import { shallowReactive } from 'vue'
import { session } from '@/store/session'
import { mountApart } from '../layers/mountApart'
import ProcessingMessages from './ProcessingMessages.vue'

export interface ProcessingLine {
  text: string
  label?: string
  failed?: boolean
}

const lines = shallowReactive<ProcessingLine[]>([])

function add(line: ProcessingLine): void {
  // The first line creates the area; later ones find it by its id and only join the list.
  if (!document.getElementById('processing-messages')) {
    const area = document.createElement('div')
    area.id = 'processing-messages'
    area.dataset.aboveLayers = ''
    document.body.append(area)
    mountApart(area, ProcessingMessages, {
      lines,
      onClose: (closed: ProcessingLine) => removeWhere((line) => line === closed),
    })
  }
  lines.push(line)
}

function removeWhere(matches: (line: ProcessingLine) => boolean): void {
  // Splicing in place keeps the array that the mounted component was given; a new one would not
  // reach it.
  lines.splice(0, lines.length, ...lines.filter((line) => !matches(line)))
}

/** Shows that the server is at work. A label holds one line at most. */
export function showProcessingMessage(text: string, label?: string): void {
  if (!label || !lines.some((line) => line.label === label)) add({ text, label })
}

export const hideProcessingMessage = (label: string): void => removeWhere((line) => line.label === label)

/** Stays until the user closes it. */
export const showProcessingErrorMessage = (text: string): void => add({ text, failed: true })

session.onEnd(() => removeWhere(() => true))
