/*
 * Names the sort orders that the hub offers and applies them to a list of workspaces.
 */
import { _ } from '@/app/common/translation'
import type { Project } from '@/services/records'

export type ProjectSort = 'title' | '-title' | '-created_at' | '-last_activity_at'

export const availableSorts = (): [key: ProjectSort, title: string][] => [
  ['title', _('A-Z')],
  ['-title', _('Z-A')],
  ['-created_at', _('Recently created')],
  ['-last_activity_at', _('Recently active')],
]

const { compare } = new Intl.Collator(undefined, { numeric: true })

/** Seconds or a date text; what has no date counts as oldest. */
const timeOf = (date?: number | string | null) =>
  typeof date === 'number' ? date * 1000 : date ? Date.parse(date) : 0

export function sortProjects(projects: readonly Project[], key: ProjectSort): Project[] {
  // Works on a copy, so the caller's list keeps its order. Titles are sorted first because sorting
  // is stable: workspaces with equal dates stay in title order, and those with equal titles in
  // order of id.
  const byTitle = [...projects].sort((a, b) => compare(a.title, b.title) || a.id - b.id)
  if (key === '-created_at') return byTitle.sort((a, b) => timeOf(b.created_at) - timeOf(a.created_at))
  if (key === '-last_activity_at') {
    return byTitle.sort((a, b) => timeOf(b.last_activity_at) - timeOf(a.last_activity_at))
  }
  // Reversing turns the ties round too, so of two equal titles the higher id comes first.
  return key === '-title' ? byTitle.reverse() : byTitle
}
