/*
 * Works out where a workspace can be created, which of these places comes first, and sends the
 * creation. The list from placesFor is what firstPlace picks from, and createWorkspace takes the
 * chosen place within a Creation. That becomes a single request: an import, a template, or a
 * workspace of an organisation or of the user. An org id of 0 means the user's own space
 * throughout, and the code relies on it being falsy.
 */
import { sendOnce } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { newWorkspace } from '@/app/project/newWorkspace'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Project } from '@/services/records'
import { askToImportAgain } from '../import/askToImportAgain'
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
  // The user's own space is left out in these three cases; the list is then empty if no team
  // allows creating.
  if (isTemplate || appContext.focus === 'org' || !currentUser.can_create_projects) return teams
  const name = currentUser.can_create_private_projects ? _('Your workspaces') : _('Your public workspaces')
  return [{ uuid: 'user', name, org: { id: 0, type: 'user' } }, ...teams]
}

/** The place that was asked for, else that of the focus, else the first. */
export function firstPlace(places: Place[], { org, team }: CreatorWishes): Place | undefined {
  const { appContext, currentUser } = services
  // Without a wish the focused organisation counts. If its permission is below 2 or not set, the
  // team becomes that of the first place that has one, whatever team was wished for.
  if (!org && appContext.focus === 'org' && appContext.org) {
    org = appContext.org
    if ((org.permission ?? 0) < 2) team = places.find((place) => place.team)?.team
  }
  // A place without a team matches when no team is wanted, as both ids are then undefined. The
  // user's own space is not matched here but reached as places[0].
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
  const { importRequest, isTemplate, onlyStructure, place, template } = creation
  // A spreadsheet is named in the form. Of the other imports, a remote source brings its title,
  // while a file leaves it null.
  const isNamed = !importRequest || importRequest.name === 'spreadsheet'
  const title = isNamed ? creation.title : 'title' in importRequest ? importRequest.title : null
  const details = JSON.stringify([settingsOf(creation), template?.id, onlyStructure, importRequest], nameFile)
  const made = newWorkspace({ org_id: place.org.id, title, isTemplate, details })
  // Set only while the title is unknown; the question then shows the title of the workspace that
  // was found.
  const confirm = title ? undefined : (found: Project) => askToImportAgain([found])
  return write({ send: sendOnce(creationRequest(creation), { ...made, confirm }) })
}

/**
 * A File has no enumerable properties of its own and would turn into {} in JSON, so different
 * files would look alike. Name and size tell them apart.
 */
const nameFile = (_key: string, value: unknown) => (value instanceof File ? [value.name, value.size] : value)

type Settings = { color: string | null; team_id?: number | null } & Partial<SharingSettings>

function settingsOf({ place, color, sharing, isTemplate }: Creation): Settings {
  const { is_public, public_role_id } = sharing
  // Templates take no role or team. Below, a place in an organisation without a team sends team_id
  // as null, and the user's own space sends no team_id at all.
  if (isTemplate) return { color, is_public }
  return place.org.id
    ? { color, ...sharing, team_id: place.team?.id ?? null }
    : { color, is_public, public_role_id }
}

function creationRequest(creation: Creation): Send {
  const { importersService, organizationsService, userService } = services
  const { place, title, color, sharing, template, importRequest } = creation
  const org_id = place.org.id
  if (importRequest) {
    // The request is spread last, so its values win: the title of a remote source replaces the
    // null set above it.
    return importersService.import_project.prepare({
      ...sharing,
      org_id: org_id || null,
      team_id: place.team?.id ?? null,
      title: importRequest.name === 'spreadsheet' ? title : null,
      color,
      ...importRequest,
    }).post
  }
  const common = {
    ...settingsOf(creation),
    title,
    template_id: template?.id ?? null,
    include_cards: !creation.onlyStructure,
  }
  if (creation.isTemplate) return organizationsService.create_template.prepare({ ...common, org_id }).post
  const project = { ...common, default_view_mode: creation.defaultViewMode }
  // With the id 0 the user's service is called, and no org_id goes along.
  return org_id
    ? organizationsService.create_project.prepare({ ...project, org_id }).post
    : userService.create_project.prepare(project).post
}
