/*
 * Picks the GroupBy class for the type of a spec. Groupings by name, workspace, organisation or
 * team need seeds; the others find their groups without them.
 */
import type { GroupBySpec, Project } from '@/services/records'
import { AttributeGroupBy } from './AttributeGroupBy'
import type { GroupSeeds } from './fetchGroupSeeds'
import type { GroupBy, Grouped } from './GroupBy'
import { GroupTypeGroupBy } from './GroupTypeGroupBy'
import { NameGroupBy, type TitleSeed } from './NameGroupBy'
import { NothingGroupBy } from './NothingGroupBy'
import { OrgsGroupBy, type OwnerSeed } from './OrgsGroupBy'
import { ProjectsGroupBy } from './ProjectsGroupBy'
import { TeamsGroupBy, type TeamSeed } from './TeamsGroupBy'

/** The seeds are those that were fetched for this spec. */
export function makeGroupBy(spec: GroupBySpec, view: Grouped, seeds?: GroupSeeds): GroupBy {
  switch (spec.type) {
    case 'name':
      // The casts here and below check nothing: the seeds must be the entry of fetchGroupSeeds at
      // the same index as this spec. Null or undefined is fine and gives no groups.
      return new NameGroupBy(spec, view, seeds as TitleSeed[])
    case 'group_type':
      return new GroupTypeGroupBy(spec, view)
    case 'attribute':
      return new AttributeGroupBy(spec, view)
    case 'projects':
      return new ProjectsGroupBy(spec, view, seeds as Project[])
    case 'orgs':
      return new OrgsGroupBy(spec, view, seeds as OwnerSeed[])
    case 'teams':
      return new TeamsGroupBy(spec, view, seeds as TeamSeed[])
    // Takes `nothing`, for which fetchGroupSeeds yields undefined.
    default:
      return new NothingGroupBy(spec, view)
  }
}
