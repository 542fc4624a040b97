/*
 * Groups cards by the team of their workspace, which is looked up in projectStore for each card.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, GroupBySpec, Project } from '@/services/records'
import type { Grouped } from './GroupBy'
import { SeededGroupBy } from './SeededGroupBy'

export type TeamSeed = NonNullable<Project['team']>

const teamOf = (card: Card): TeamSeed | undefined =>
  services.projectStore.tryGet(card.project_id)?.team ?? undefined

export class TeamsGroupBy extends SeededGroupBy<TeamSeed> {
  readonly getTeamForCard = teamOf

  constructor(spec: GroupBySpec, view: Grouped, seeds?: readonly TeamSeed[] | null) {
    super(spec, view, {
      seeds,
      idPrefix: 'card-group-team-auto-',
      groupOf: ({ id, name }) => ({ title: name, team_id: id }),
      seedsOf(card) {
        const team = teamOf(card)
        // Compared by id, as two workspaces of one team may carry separate objects for it. A card
        // without a team matches no seed and shows ungrouped.
        return seeds?.filter(({ id }) => id === team?.id) ?? []
      },
    })
  }

  getLabel(): string {
    return _('Teams')
  }
}
