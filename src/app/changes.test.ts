/*
 * Runs the app's writes against a test server that carries them out but loses the answers, and
 * checks that the stores still end up as the server has it. Before each test the user signs in
 * anew and the organisation, the project and their records are loaded into the shared `org` and
 * `project`. The tests then send their writes through `losingAnswer`, one at a time, and read the
 * result from the records in the stores. A spy in the place of the global error handler shows
 * whether any failure got through to it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { removeFromOrg, sendLevel } from '@/app/org/members/orgMembership'
import type { StoredOrg } from '@/app/org/orgStore'
import { promised, type OnRefused } from '@/app/common/records/write'
import '@/app/project-roles'
import '@/app/project-roles/withCards'
import '@/app/requests/withCards'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services as s } from '@/app/registry'
import type { Attribute, PermissionRecord, Project } from '@/services/records'
import { post, url } from '../../server/testServer'

const report = vi.fn()
let org: StoredOrg
let project: Project

beforeEach(async () => {
  report.mockClear()
  s.tarselServiceFactory.registerGlobalErrorHandler(report)
  replaceService('appContext', { refresh: () => Promise.resolve(), unfocus: vi.fn() })
  replaceService('swalService', { confirmDelete: () => Promise.resolve() })
  replaceService('currentUser', { id: 1 })
  // Signing in has to come before the loading. The organisation and the project follow one after
  // the other, and what is loaded together below needs both of them.
  await signIn('ada')
  org = await s.orgStore.loader().loadBySlug('acme')
  project = (await s.projectStoreLoader.loadBoard('spring-launch')).project
  await Promise.all([
    s.teamStore.loader().loadAll(org),
    s.roleStore.loader().loadAllForProject(project),
    s.integrationStoreLoader.loadAll(org),
  ])
})

/** The next change arrives, but its answer doesn't. */
async function losingAnswer(write: () => Promise<unknown>): Promise<void> {
  const methods = ['POST', 'PUT', 'DELETE']
  // A write may use any of the three methods, so there is a rule for each. With `times: 1` a
  // second request of the same method gets its answer again, and reads are not touched, so the
  // code under test can find out what became of its change.
  const rules = methods.map((method) => ({ path: '/api/1.0/', method, times: 1, loseAnswer: 502 }))
  await post('/test/rules', rules)
  // A write that rejects fails the test here: a lost answer must not look like a refusal to the
  // caller.
  await write()
  // Clears the rules that the write has not used up. After a single PUT, those for POST and DELETE
  // would still wait and hit the next write. This request goes to `/test/rules`, outside the path
  // of the rules.
  await fetch(`${url}/test/rules`, { method: 'DELETE' })
}

/**
 * Finds a member among those already loaded; it asks the server for nothing.
 */
const memberCalled = (name: string) => s.orgMemberStore.query(({ user }) => user?.username === name).first()!

it('takes a change whose answer got lost for done, as the server has it', async () => {
  // The rows below read their results through the records fetched here, so they pass only if the
  // stores change these very objects.
  const [ben, chiara] = ['ben', 'chiara'].map(memberCalled)
  const team = s.teamStore.query({ name: 'Design' }).first()!
  const role = s.roleStore.query({ is_builtin: false }).first()!
  const type = s.cardGroupTypeStore.scopedByEnabled(project).query().first()!
  const model = s.cardModelStore.query(({ base_model_type }) => !base_model_type).first()!
  const [view, otherView] = s.viewStore.scopedByProject(project).query().sortBy('position').toArray()
  await s.cardStore.loader().loadAllCardsOf(project)
  const group = s.cardGroupStore.query({ parent_id: project.top_level_card_id, is_archived: false }).first()!
  // A card from `group`, so that setting the state of the whole group can be seen in this one
  // card.
  const inGroup = s.cardStore.query({ groups: s.cardStore.matchGroup(group.id), is_archived: false }).first()!
  const [owner, cost, due, files] = ['Owner', 'Cost', 'Due date', 'Attachments'].map((name) =>
    project.attributes.find((one) => one.name === name)!,
  )
  // Looks the value up anew at each call, as a write may replace the list of attributes. Undefined
  // if the card has no value for the field.
  const valueOf = (field: Attribute) => inGroup.attributes.find(({ id }) => id === field.id)?.value
  // Turns an action with callbacks into a function that gives a promise. Nothing is sent until
  // that function is called, which leaves `losingAnswer` time to set its rules first.
  const write = (start: (done: () => void, failed: OnRefused) => void) => () => promised<void>(start)
  const [form] = await s.requestFormStore.loader().loadAllForProject(project)
  const card = await s.cardStore.loader().get(project.top_level_card_id)
  // Kept apart from the cast below, because the row compares just these fields and lets the stored
  // record have more.
  const rights = { object_type: 'card', project_id: project.id, object_id: null, actions: ['EDIT'] }
  const permissions = [rights as PermissionRecord]
  // Has no id yet, so the rows find it again by its name at the end of the list.
  const newField = { name: 'New', type: 'group_type_multiple_choice' } as Attribute

  // The rows run in this order and build on each other. The owners are set to 2 and 3, taking out
  // 2 leaves 3, and adding 1 gives 3 and 1. "Money" has to exist before it can become "Budget",
  // and the project is archived before it is restored. The cost goes out as the text "7" and is
  // expected back as the number 7.
  const changes: [write: () => Promise<unknown>, seen: () => unknown, expected: unknown][] = [
    [() => sendLevel(org, ben, 1), () => ben.permission, 1],
    [() => s.orgActions.update(org, { logo: null }), () => org.logo_url, null],
    [() => s.teamActions.addMember(team, ben), () => ben.teams.length, 2],
    [() => s.teamActions.updateMemberPerm(team, chiara, 2), () => chiara.teams[0].perm, 2],
    [() => s.roleActions.update({ ...role, name: 'Reader' }), () => role.name, 'Reader'],
    [
      () => s.roleActions.updateProjectPermissions(role, project, permissions),
      () => role.permissions.at(-1),
      expect.objectContaining(rights),
    ],
    [() => s.cardGroupTypeActions.update(type, { name: 'Stage' }), () => type.name, 'Stage'],
    [
      () => s.cardModelActions.update({ ...model, attributes: [...model.attributes, newField] }),
      () => model.attributes.at(-1)?.name,
      'New',
    ],
    [
      () => s.projectActions.updateAttributes(project, [...project.attributes, newField]),
      () => project.attributes.at(-1)?.name,
      'New',
    ],
    [() => s.viewActions.update(view, { name: 'Mine', public: false }), () => view.name, 'Mine'],
    [
      () =>
        s.requestFormActions.save({
          ...form,
          name: 'Ask',
          tracking_group_ids: [group.id],
          fields: [{ type: 'title' }, { type: 'attribute', attribute_id: cost.id }],
        }),
      () => [form.name, form.fields.length],
      ['Ask', 2],
    ],
    [
      () => promised((done, failed) => s.cardActions.setBoardBgColor(card, '#112233', done, failed)),
      () => card.board_bgcolor,
      '#112233',
    ],
    [
      () => promised<void>((done, failed) => s.cardActions.setState(card, { id: 'waiting' }, done, failed)),
      () => card.state,
      'waiting',
    ],
    [() => s.viewActions.reorder(otherView, view), () => otherView.position < view.position, true],
    [() => s.cardGroupActions.setCardsState(group, 'completed'), () => inGroup.finished, true],
    [
      write((...ended) => s.cardActions.setAttribute(inGroup, cost.id, '7', ...ended)),
      () => valueOf(cost),
      7,
    ],
    [
      write((...ended) => s.cardActions.setAttribute(inGroup, due.id, '2031-01-02', ...ended)),
      () => valueOf(due),
      '2031-01-02',
    ],
    [
      write((...ended) => s.cardActions.setAttribute(inGroup, owner.id, [2, 3], ...ended)),
      () => valueOf(owner),
      [expect.objectContaining({ id: 2 }), expect.objectContaining({ id: 3 })],
    ],
    [
      write((...ended) => s.cardActions.popAttribute(inGroup, owner.id, 2, ...ended)),
      () => valueOf(owner),
      [expect.objectContaining({ id: 3 })],
    ],
    [
      write((...ended) => s.cardActions.appendAttribute(inGroup, owner.id, 1, ...ended)),
      () => valueOf(owner),
      [expect.objectContaining({ id: 3 }), expect.objectContaining({ id: 1 })],
    ],
    [
      write((...ended) => s.cardActions.appendAttribute(inGroup, files.id, [2], ...ended)),
      () => valueOf(files),
      [expect.objectContaining({ id: 2 })],
    ],
    [
      () => s.cardModelActions.moveAttribute(project, null, cost, 'Money', 0),
      () => s.cardModelStore.getAttribute(cost.id)?.container,
      'Money',
    ],
    [
      () => s.cardModelActions.renameAttrContainer(project, null, 'Money', 'Budget'),
      () => s.cardModelStore.getAttribute(cost.id)?.container,
      'Budget',
    ],
    [
      () => s.cardModelActions.changeOwner(project, s.cardModelStore.getProjectModel(project), model, cost),
      () => model.attributes.some(({ id }) => id === cost.id),
      true,
    ],
    [() => s.projectActions.archive(project), () => project.is_archived, true],
    [() => s.projectActions.restore(project), () => project.is_archived, false],
  ]
  // One after the other, not in parallel: the rules lie on the server for all requests, and one
  // write could use up the rule meant for another.
  for (const [write, seen, expected] of changes) {
    await losingAnswer(write)
    // The source of the write serves as the message, since it tells which row has failed.
    expect(seen(), String(write)).toEqual(expected)
  }
  expect(report).not.toHaveBeenCalled()
})

// Here each removal runs twice: once with its answer lost, and once more when the thing is already
// gone. Both must end well.
it('takes for removed what is gone, whoever removed it', async () => {
  const ben = memberCalled('ben')
  const [logistics, design] = ['Logistics', 'Design'].map((name) => s.teamStore.query({ name }).first()!)
  const integration = s.integrationStore.query().first()!
  const type = s.cardGroupTypeStore.scopedByEnabled(project).query().first()!
  const shared = s.cardGroupTypeStore.scopedByEnabled(project).query({ is_project_specific: false }).first()!
  // Read beforehand, because a row below takes a member out of the organisation.
  const members = org.nb_members!

  // The order goes from the inside out: ben leaves his team before the organisation, and the
  // project goes before the organisation that holds it. A group type of the project disappears
  // from the store, while a shared one stays and merely loses the project from `used_by`.
  const removals: [remove: () => Promise<unknown>, isThere: () => unknown][] = [
    [() => s.teamActions.removeMember(logistics, ben), () => ben.teams.length],
    [() => removeFromOrg(org, ben), () => s.orgMemberStore.exists(ben.id)],
    [() => s.teamActions.delete(design), () => s.teamStore.exists(design.id)],
    [() => s.integrationActions.remove(integration), () => s.integrationStore.exists(integration.id)],
    [() => s.cardGroupTypeActions.disableOrDelete(type, project), () => s.cardGroupTypeStore.exists(type.id)],
    [
      () => s.cardGroupTypeActions.disableOrDelete(shared, project),
      () => shared.used_by.includes(project.id),
    ],
    [() => s.projectActions.delete(project), () => s.projectStore.exists(project.id)],
    [() => s.orgActions.delete(org), () => s.orgStore.exists(org.id)],
  ]
  for (const [remove, isThere] of removals) {
    // Without this check, a row whose record was never loaded would pass without having removed
    // anything.
    expect(isThere()).toBeTruthy()
    await losingAnswer(remove)
    expect(isThere(), String(remove)).toBeFalsy()
    // No rule is set now, so the server's own answer about something that no longer exists
    // arrives, and it too must count as success.
    await remove()
  }
  // The removal of ben ran twice, but the count may fall by one only.
  expect(org.nb_members).toBe(members - 1)
  expect(report).not.toHaveBeenCalled()
})

it('takes for left what the user is no longer in, whether they may still read it or not', async () => {
  const team = s.teamStore.query({ name: 'Design' }).first()!
  const press = await s.orgStore.loader().loadBySlug('harbour-press')
  await losingAnswer(() => s.teamActions.leave(team))
  // Kept as functions, so that the same departure can be sent a second time after the first has
  // gone through.
  for (const leave of [() => s.projectActions.leave(project), () => s.orgActions.leave(press)]) {
    await losingAnswer(leave)
    // As if somebody else had been quicker.
    await leave()
  }
  expect(team.isMember).toBe(false)
  expect(report).not.toHaveBeenCalled()
})
