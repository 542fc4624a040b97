import { sendOnce } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { newWorkspace } from '@/app/project/newWorkspace'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Project } from '@/services/records'
import type { ImportRequest } from '../import/importer'
import type { SharingOwner, SharingSettings } from '../sharing/sharingSettings'

type Org = SharingOwner & { slug?: string; permission?: number | null }
type Team = { id: number; permission?: number | null }

export interface CreatorWishes {
  org?: Org
  team?: Team
  /** The template or workspace to copy. */
  template?: Project
  /** The name of an importer, or "1" for the choice among them. */
  importer?: string
  defaultViewMode?: string
}

/** Where a workspace can be created. The id of the user's own space is 0. */
export interface Place {
  uuid: string
  name: string
  org: Org
  team?: Team
}

/** Only organisations have templates. */
export function placesFor(isTemplate: boolean): Place[] {
  const { appContext, currentUser } = services
  const teams = appContext.teams.filter(({ canCreate }) => canCreate)
  if (isTemplate || appContext.focus === 'org' || !currentUser.can_create_projects) return teams
  const name = currentUser.can_create_private_projects ? _('Your workspaces') : _('Your public workspaces')
  return [{ uuid: 'user', name, org: { id: 0, type: 'user' } }, ...teams]
}

/** The place that was asked for, else that of the focus, else the first. */
export function firstPlace(places: Place[], { org, team }: CreatorWishes): Place | undefined {
  const { appContext, currentUser } = services
  if (!org && appContext.focus === 'org' && appContext.org) {
    org = appContext.org
    if ((org.permission ?? 0) < 2) team = places.find((place) => place.team)?.team
  }
  const isWanted = (place: Place) =>
    org?.type === 'org' && place.org.id === org.id && place.team?.id === team?.id
  return (currentUser.isMemberOf(org, team) && places.find(isWanted)) || places[0]
}

/** All that the creator's form says. */
export interface Creation extends Pick<CreatorWishes, 'template' | 'defaultViewMode'> {
  place: Place
  title: string
  color: string | null
  sharing: SharingSettings
  onlyStructure: boolean
  isTemplate: boolean
  importRequest?: ImportRequest
}

/** Rejected once the user has heard of a refusal. */
export function createWorkspace(creation: Creation): Promise<Project> {
  const { importRequest, isTemplate, place, template } = creation
  const made = newWorkspace({
    org_id: place.org.id,
    title: importRequest && importRequest.name !== 'spreadsheet' ? null : creation.title,
    isTemplate,
    source: importRequest?.name ?? template?.id,
  })
  return write({ send: sendOnce(creationRequest(creation), made) })
}

function creationRequest(creation: Creation): Send {
  const { importersService, organizationsService, userService } = services
  const { place, title, color, sharing, template, importRequest } = creation
  const owner = { org_id: place.org.id, team_id: place.team?.id ?? null }
  if (importRequest) {
    return importersService.import_project.prepare({
      ...sharing,
      ...owner,
      org_id: owner.org_id || null,
      title: importRequest.name === 'spreadsheet' ? title : null,
      color,
      ...importRequest,
    }).post
  }
  const { is_public, public_role_id } = sharing
  const common = {
    title,
    color,
    is_public,
    template_id: template?.id ?? null,
    include_cards: !creation.onlyStructure,
  }
  if (creation.isTemplate)
    return organizationsService.create_template.prepare({ ...common, org_id: owner.org_id }).post
  const project = { ...common, default_view_mode: creation.defaultViewMode }
  return owner.org_id
    ? organizationsService.create_project.prepare({ ...project, ...sharing, ...owner }).post
    : userService.create_project.prepare({ ...project, public_role_id }).post
}
