/*
 * Runs integrations on two levels: an organisation holds instances, made from a fixed list of
 * types, and a workspace activates one of them with options of its own. Instances are created,
 * authorised and removed by administrators of the organisation, activations by whoever has the
 * OPTIONS right in the workspace. An activation points to its instance by instance_id and borrows
 * name, icon and description from it. Activating and removing in a workspace also push
 * 'project_updated' to its room.
 */
import type { IntegrationType, ProjectIntegration } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredProject } from '../db.ts'
import { nextAddress } from '../origins.ts'
import { ownedBy } from '../ownedBy.ts'
import { projectAllowing, projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { demandOrgLevel, Level, may } from '../rights.ts'
import { Redirect, route } from '../routes.ts'
import { orgIn } from './answers.ts'

/**
 * needs_authorization decides whether a new instance starts out authorised, has_hooks whether
 * workspaces are offered it.
 */
const types: IntegrationType[] = [
  {
    id: 'repository',
    name: 'repository',
    icon: 'code-fork',
    description: 'Shows commits that name a card in its activity.',
    needs_authorization: true,
    has_hooks: true,
    options: [
      { name: 'address', title: 'Address', required: true },
      {
        name: 'close_cards',
        title: 'Complete cards that a commit fixes',
        widget: 'bool',
        widget_options: {},
        default: false,
      },
    ],
  },
  {
    id: 'chat',
    name: 'chat',
    icon: 'comments',
    description: 'Posts what happens in a workspace to a chat room.',
    needs_authorization: false,
    has_hooks: true,
    options: [{ name: 'room', title: 'Room', required: true }],
  },
  {
    id: 'helpdesk',
    name: 'helpdesk',
    icon: 'life-ring',
    description: 'Makes a card of every new ticket.',
    needs_authorization: true,
    has_hooks: true,
    options: [{ name: 'queue', title: 'Queue', required: true }],
  },
  {
    id: 'relay',
    name: 'relay',
    icon: 'random',
    description: 'Lets other services add cards to the board CARD_ID of the workspace PROJECT_ID.',
    needs_authorization: false,
    has_hooks: true,
    options: [],
  },
]

function typeNamed(name: string): IntegrationType {
  const type = types.find((candidate) => candidate.name === name)
  if (!type) throw new Refusal(404, 'There is no such integration')
  return type
}

route('integrations.list_integrations', 'GET', () => types)
route('integrations.get_integration', 'GET', (call) => typeNamed(call.text('name')))

route('org_integrations.list_integrations', 'GET', (call) => {
  const org = orgIn(call)
  return db.integrations.where(({ org_id }) => org_id === org.id)
})

function instanceIn(call: Call, orgId: number) {
  const instance = db.integrations.need(call.number('instance_id'))
  // Instances are looked up by id across organisations, so this keeps a request for one
  // organisation from reaching an instance of another.
  if (instance.org_id !== orgId) throw new Refusal(404, 'There is no such integration')
  return instance
}

route('org_integrations.get_integration', 'GET', (call) => instanceIn(call, orgIn(call).id))

export function addIntegration(orgId: number, name: string, authorized: boolean) {
  // typeNamed() throws for an unknown name before anything is stored. The type's texts are copied,
  // so stored instances keep theirs when the list of types changes; the type's options are not
  // part of the copy.
  const { icon, description, needs_authorization, has_hooks } = typeNamed(name)
  const settings = { name, icon, description, needs_authorization, has_hooks, authorized, error: '' }
  return db.integrations.insert({ org_id: orgId, ...settings })
}

route('org_integrations.create_integration', 'POST', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  const { name, needs_authorization } = typeNamed(call.text('name'))
  // A chat needs no authorisation and counts as authorised at once; a repository stays
  // unauthorised until one of the two authorisation pages grants it.
  return addIntegration(org.id, name, !needs_authorization)
})

/** There is no outside service to ask: the window closes with everything granted. */
export function backToApplication(call: Call): Redirect {
  const next = nextAddress(call.request)
  if (!next) throw badRequest('"next" must be an address of this server')
  return new Redirect(next)
}

/**
 * Laid over an instance, this grants access and wipes its last error in one step.
 */
const granted = { authorized: true, error: '' }

route('org_integrations.authorize_integration', 'PAGE', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  const name = call.text('name')
  // An instance still waiting for authorisation is completed rather than doubled. If the
  // organisation has none of this name, or all of them are authorised, another is added, so one
  // organisation can hold several repositories.
  const lapsed = db.integrations.first((one) => one.org_id === org.id && one.name === name && !one.authorized)
  if (lapsed) Object.assign(lapsed, granted)
  else addIntegration(org.id, name, true)
  return backToApplication(call)
})

route('org_integrations.reauthorize_integration', 'PAGE', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  Object.assign(instanceIn(call, org.id), granted)
  return backToApplication(call)
})

/** The error shows in the settings of the organisation's workspaces. */
route('org_integrations.clear_integration_error', 'DELETE', (call) => {
  const org = orgIn(call)
  const isShown = db.projects
    .where(ownedBy(org))
    .some((project) => may(call.user, project, 'project', 'OPTIONS'))
  // The OPTIONS right in at least one workspace of the organisation is enough to clear the error;
  // without it, administrator level is needed.
  if (!isShown) demandOrgLevel(call.user, org.id, Level.admin)
  instanceIn(call, org.id).error = ''
})

route('org_integrations.remove_integration', 'DELETE', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  const instance = instanceIn(call, org.id)
  // The activations go before the instance, since activationAnswer() looks up the instance of each
  // and a leftover one would point to nothing.
  for (const { id, project_id } of db.projectIntegrations.where(
    ({ instance_id }) => instance_id === instance.id,
  )) {
    removeFromProject(db.projects.need(project_id), id)
  }
  db.integrations.delete(instance.id)
})

// In projects

type Activation = ReturnType<typeof db.projectIntegrations.need>

function activationAnswer({ instance_id, options }: Activation): ProjectIntegration {
  const { name, icon, description } = db.integrations.need(instance_id)
  // The id given is the instance's, not the activation's; activationIn() accordingly finds an
  // activation by workspace and instance_id together.
  return { id: instance_id, name, icon, description, options }
}

function activationIn(call: Call, project: StoredProject): Activation {
  const activation = db.projectIntegrations.first(
    ({ project_id, instance_id }) => project_id === project.id && instance_id === call.number('instance_id'),
  )
  if (!activation) throw new Refusal(404, 'This integration is not used here')
  return activation
}

const settingsOf = (call: Call) => projectAllowing(call, 'OPTIONS')

route('project_integrations.list_available_integrations', 'GET', (call) => {
  const { owner } = projectIn(call)
  // Without the test of the type, an owner that is no organisation but has the same number, say 5,
  // would be offered the integrations of organisation 5.
  return db.integrations.where(
    ({ org_id, has_hooks }) => owner.type === 'org' && org_id === owner.id && has_hooks,
  )
})

route('project_integrations.list_integrations', 'GET', (call) => {
  const project = projectIn(call)
  return db.projectIntegrations.where(({ project_id }) => project_id === project.id).map(activationAnswer)
})

route('project_integrations.activate_integration', 'POST', (call) => {
  const project = settingsOf(call)
  const instance = db.integrations.need(call.number('instance_id'))
  if (project.owner.type !== 'org' || instance.org_id !== project.owner.id) {
    throw badRequest('This integration belongs to another team')
  }
  const activation = db.projectIntegrations.insert({
    project_id: project.id,
    instance_id: instance.id,
    options: call.object('options'),
  })
  // Commits name their branch; cards get a field for it.
  if (instance.name === 'repository') {
    // The position is the present length, which puts the field last: with fields at 0, 1 and 2 it
    // gets 3. Its id comes from a row inserted into db.fieldIds for that purpose.
    project.attributes.push({
      id: db.fieldIds.insert({}).id,
      name: 'Branch',
      type: 'text',
      is_from_integration: true,
      container: null,
      position: project.attributes.length,
      options: {},
    })
  }
  push.toRoom(project, 'project_updated', undefined, call.sid)
  return activationAnswer(activation)
})

route('project_integrations.update_integration', 'PUT', (call) => {
  const activation = activationIn(call, settingsOf(call))
  // The options are replaced as a whole, so the request must also carry those that are to stay.
  activation.options = call.object('options')
  return activationAnswer(activation)
})

function removeFromProject(project: StoredProject, activationId: number): void {
  db.projectIntegrations.delete(activationId)
  project.attributes = project.attributes.filter(({ is_from_integration }) => !is_from_integration)
}

route('project_integrations.remove_integration', 'DELETE', (call) => {
  const project = settingsOf(call)
  // activationIn() runs first, as an argument, and refuses an integration that is not in use
  // before anything is deleted.
  removeFromProject(project, activationIn(call, project).id)
  push.toRoom(project, 'project_updated', undefined, call.sid)
})
