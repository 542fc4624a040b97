import { targetIdOf } from '@/app/card/store/links'
import { withServices } from '@/app/registry'
import type { Card, CardModel, OwnerRef, Project } from '@/services/records'
import { Matchers, Store, StoreNotFoundError } from '@/store'
import { getAsModel, getOwnerModel } from './baseModels'
import { CoverPictures } from './coverPictures'
import type { ProjectStoreLoader } from './projectStoreLoader'

type OrgRef = { id: number; type?: OwnerRef['type'] }
type TeamRef = { id: number; owner: { id: number } }

/** The workspaces that this device has seen. */
export class ProjectStore extends withServices(Store<Project, ProjectStoreLoader>, 'cardStore') {
  override typeName = 'project'
  private covers?: CoverPictures

  override format(project: Project): Project {
    this.covers ??= new CoverPictures(this)
    this.covers.prepare(project)
    return project
  }

  scopedByOrg({ id, type = 'org' }: OrgRef): this {
    return this.scoped({ owner: Matchers.objMatch({ id, type }) })
  }

  /** The workspaces of a team or, with `team` false, those of the organisation without one. */
  scopedByTeam(team: false, org: OrgRef): this
  scopedByTeam(team: TeamRef, org?: OrgRef): this
  scopedByTeam(team: TeamRef | false, org: OrgRef = (team as TeamRef).owner): this {
    return this.scopedByOrg(org).scoped({ team: (held) => (team ? held?.id === team.id : !held) })
  }

  /** Those in one of the user's lists. */
  scopedForUser(): this {
    return this.scoped({ dashboard_group: Matchers.notNull })
  }

  /** `forCardMirror` means, for a card that only shows another one, the workspace of that other card. */
  getForCard(card: Card, forCardMirror = false): Project {
    if (!forCardMirror || !this.cardStore.isMirror(card)) return this.get(card.project_id)
    return this.get(card.link?.project_id ?? this.cardStore.get(targetIdOf(card)).project_id)
  }

  tryGetForCard(card: Card, forCardMirror?: boolean): Project | null {
    try {
      return this.getForCard(card, forCardMirror)
    } catch (error) {
      if (error instanceof StoreNotFoundError) return null
      throw error
    }
  }

  readonly getAsModel = getAsModel
  readonly getOwnerModel = getOwnerModel

  getBaseModels(project: Project): CardModel[] {
    const model = getAsModel(project)
    return project.use_org_attributes ? [model, getOwnerModel(project)] : [model]
  }

  /** Puts a workspace that the user has just made into the list where it belongs. */
  upsertAfterCreation(project: Project): Project {
    const { owner, is_archived, is_template } = project
    const list = owner.type === 'user' ? 'user' : is_archived ? null : owner.id
    return this.upsert(project, { dashboard_group: is_template ? null : list })
  }
}
