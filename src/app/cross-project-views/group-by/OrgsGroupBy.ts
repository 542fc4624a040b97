/*
 * Groups cards by who owns their workspace. ownerSeedOf reduces an owner to a heading: an
 * organisation, the user, or "shared". fetchGroupSeeds builds the seeds with it and
 * isCardOrgEquals puts a card's owner through it again, so both sides must keep using this one
 * function for cards to meet their groups.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, GroupBySpec, Id } from '@/services/records'
import type { Grouped } from './GroupBy'
import { SeededGroupBy } from './SeededGroupBy'

/** An organisation of the user, or the "user" themselves, or "shared" for everybody else. */
export interface OwnerSeed {
  id: Id
  type: string
  name?: string
}

/** Under which heading the workspaces of an owner stand for this user. */
export function ownerSeedOf({ id, type, name }: OwnerSeed): OwnerSeed {
  const { currentUser, orgStore } = services
  if (type === 'user' && name === currentUser.username) return { id: 'user', type: 'user' }
  const org = type === 'org' ? orgStore.tryGet(id) : null
  // A permission of 0 still counts as an integer, so a plain truth test would move that
  // organisation to "shared".
  return org && Number.isInteger(org.permission) ? org : { id: 'shared', type: 'shared' }
}

function isCardOrgEquals(owner?: OwnerSeed | null, org?: OwnerSeed | null): boolean {
  // A card whose workspace is not in the store has no owner, matches no seed and stays ungrouped.
  if (!owner || !org) return !owner && !org
  const { id, type } = ownerSeedOf(owner)
  // Ids matter for organisations only, since "user" and "shared" each stand for a single heading.
  return type === org.type && (type !== 'org' || id === org.id)
}

function seedsOf(card: Card, seeds?: readonly OwnerSeed[] | null): OwnerSeed[] {
  const owner = services.projectStore.tryGet(card.project_id)?.owner
  return seeds?.filter((seed) => isCardOrgEquals(owner, seed)) ?? []
}

function titleOf({ type, name = '' }: OwnerSeed): string {
  if (type === 'org') return name
  if (type === 'user') return _('Personal workspace')
  return type === 'shared' ? _('Shared workspaces') : _('Other workspaces')
}

export class OrgsGroupBy extends SeededGroupBy<OwnerSeed> {
  readonly isCardOrgEquals = isCardOrgEquals

  constructor(
    spec: GroupBySpec,
    view: Grouped,
    private readonly seeds?: readonly OwnerSeed[] | null,
  ) {
    super(spec, view, {
      seeds,
      idPrefix: 'card-group-org-auto-',
      groupOf: (seed) => ({ title: titleOf(seed), org_id: seed.id }),
      seedsOf: (card) => seedsOf(card, seeds),
    })
  }

  getLabel(): string {
    return _('Organizations')
  }

  getOrgForCard(card: Card): OwnerSeed | undefined {
    return seedsOf(card, this.seeds).at(0)
  }
}
