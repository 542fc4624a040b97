/*
 * Builds the translated texts that go with a card: a tooltip for links, a line saying where it
 * sits, and a counter of its sub-cards. The functions work from the records they are given and
 * change nothing. Titles and labels are translated at the call, not when the module loads.
 */
import { _ } from '@/app/common/translation'
import type { Card, Project } from '@/services/records'

export function linkTooltip({ broken_link, link_has_own_attributes }: Card): string {
  if (broken_link) return _('Broken link')
  return link_has_own_attributes ? _('This card points to another card') : _('This card is a mirrored card')
}

export function parentsLine(
  { path }: Card,
  project: Project | null,
  shown: { showProject?: boolean; showParents?: boolean },
): string | undefined {
  // The first entry of the path is left out: a path of Board, A, B reads "in A / B".
  const parents = [
    ...(shown.showProject && project ? [project.title] : []),
    ...(shown.showParents ? path.slice(1).map(({ title }) => title) : []),
  ]
  return parents.length ? _('in {parents}', { parents: parents.join(' / ') }) : undefined
}

export function subCardCounter({ nb_children, nb_finished_children, nb_completed_pct: pct }: Card) {
  // A percentage of zero adds nothing to the tooltip.
  const completed = pct > 0 ? ` ${_('({pct}% completed)', { pct })}` : ''
  // With 2 of 5 finished this is the text "2/5"; with none finished it is the plain number 5.
  return {
    value: nb_finished_children > 0 ? `${nb_finished_children}/${nb_children}` : nb_children,
    tooltip: _('Number of sub-cards') + completed,
  }
}

/** What a tile can show beside its fields and groups: the names that views store, and their titles. */
export const tileExtras = () =>
  [
    ['__ref__', _('Reference')],
    ['__comments__', _('Number of comments')],
    ['__children__', _('Number of child cards')],
    ['__cover__', _('Image cover')],
  ] as const
