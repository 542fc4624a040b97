/*
 * Takes several forms through the same course against the test server. Somebody else changes the
 * object after the form was opened, the first save meets a failing read and must raise one alert,
 * and the second save must leave both changes stored. Forms share one workspace and one request
 * and run in the order in which they are listed, the later ones building on what the earlier have
 * stored.
 */
import { expect, it, vi } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { ModelsHome } from '@/app/project-settings/panels/shared/modelsHome'
import type { CardModel, Project, Request, RequestForm, Role } from '@/services/records'
import { as, post } from '../../server/testServer'

interface Form {
  /** Sends what was changed since the form was opened. */
  save: () => unknown
  /** What somebody else has done since. */
  theirs: [method: string, path: string, body: object]
  /**
   * Asks the server, not the stores of the client, so that only what was really saved counts.
   */
  stored: () => Promise<unknown>
  /**
   * What must be stored in the end, as a plain value or a matcher: our change together with
   * theirs.
   */
  both: unknown
}

it('saves a form over what others have changed unheard, and nothing when that cannot be read', async () => {
  // The `on` given here never calls its listeners, so the client does not hear of the changes made
  // past it and has to find them when it saves.
  const opened = await openClient('ada', 'support-desk', () => ({ on: () => () => {} }))
  const { services: s, project, alerts } = opened
  const { updateDefinition } = await import('@/app/attributes/widget/updateDefinition')
  const { toggled } = await import('@/app/project-roles/permissionEditing')
  // These two are imported for what loading them does; their exports are not used.
  await Promise.all([import('@/app/project-roles/withCards'), import('@/app/requests/withCards')])
  const { useObjectPermissions } = await import('@/app/project-roles/useObjectPermissions')
  const { saveModels } = await import('@/app/project-settings/panels/shared/saveModels')
  const { saveSharing, sharingOf } = await import('@/app/project-settings/sharing/saveSharing')
  const { answersIn, valuesOf } = await import('@/app/requests/answers')
  const { formToAttributeGroup } = await import('@/app/requests/RequestFormAttributeGroup')
  const { saveAnswers } = await import('@/app/requests/tracking/saveAnswers')

  // Requests by this go straight to the server, past the client. It plays the part of the others
  // and also reads back what is stored.
  const call = await as('ada')
  const get = async <Answer>(path: string) => (await call(path)).data as Answer
  const home = `/projects/${project.id}`
  const fieldsOf = (path: string) => async () =>
    (await get<Pick<Project, 'attributes'>>(path)).attributes.map(({ name }) => name)
  const newField = { attributes: [{ name: 'Theirs', type: 'text' }] }

  // A copy, as the form must remember how the fields were when it was opened, even if the project
  // in the store changes.
  const begun = { fields: structuredClone(project.attributes) }
  // Taken from the copied fields, so that the comparison by identity below finds it. Renaming
  // keeps its id, which a later form relies on.
  const [customer] = begun.fields.filter(({ name }) => name === 'Customer')
  const mine = {
    fields: begun.fields.map((field) => (field === customer ? { ...field, name: 'Mine' } : field)),
  }
  const ofProject = {
    readFields: async () => (await s.projectStoreLoader.get.load(project.id)).attributes,
    saveFields: (fields) => s.projectActions.updateAttributes(project, fields),
  } as ModelsHome

  const model = structuredClone(await s.cardModelActions.createInProject({ name: 'Fault' }, project))

  const sharing = sharingOf(project)

  const role = (await s.roleStore.loader().loadAllForProject(project)).find((one) => !one.is_builtin)!
  // Two columns, so that our right and theirs concern different objects and neither can stand in
  // for the other.
  const [first, second] = s.cardGroupStore.query().pluck('id')
  const onGroup = (object_id: unknown) => ({ project_id: project.id, object_id: object_id as number })
  const moving = { object_type: 'card_group' as const, actions: ['MOVE_CARDS' as const] }
  const permissions = useObjectPermissions({ project, objectType: 'card_group', objects: [], actions: [] })

  const urgency = project.attributes.find(({ name }) => name === 'Urgency')!
  const attributeGroup = s.cardModelStore.getExtendedModelAttributes(null, project)

  const { id: form_id, fields: asked } = await get<RequestForm>('/request-forms/bug-report')
  // Answers are kept by the id of the question as a string: the first question gives the title of
  // the card, the second an address.
  const [title, email] = asked.map(({ id }) => String(id))
  const data = { [title]: 'It hums', [email]: 'jo@example.com' }
  // Sending the form also makes a card. The others work on that card, while the client works on
  // the request.
  const sent = (await call(`/request-forms/${form_id}`, { method: 'POST', body: { data } })).data as Request
  const request = await s.requestStore.loader().get.load(sent.token!)
  const questions = formToAttributeGroup(request.form)
  const answers = answersIn(questions, valuesOf(request))

  const forms: Record<string, Form> = {
    'the fields of a workspace': {
      save: () => saveModels(ofProject, mine, begun),
      theirs: ['POST', `${home}/attributes`, newField],
      stored: fieldsOf(home),
      both: expect.arrayContaining(['Mine', 'Theirs']),
    },
    'a card type': {
      // Only the name differs from the model as opened. The field added by the others is in
      // neither version handed over, so a save that wrote its own list of fields would lose it.
      save: () => saveModels(ofProject, { model: { ...model, name: 'Mine' } }, { model }),
      theirs: ['POST', `/models/${model.id}/attributes`, newField],
      stored: async () => [
        (await get<CardModel>(`/models/${model.id}`)).name,
        await fieldsOf(`/models/${model.id}`)(),
      ],
      both: ['Mine', ['Theirs']],
    },
    'the definition of a field': {
      save: () => updateDefinition({ attributeGroup, attribute: urgency }, { name: 'How soon' }),
      theirs: ['PUT', `${home}/attributes/${urgency.id}`, { description: 'Theirs' }],
      // Looked up by id, because our change gives the field another name.
      stored: async () => (await get<Project>(home)).attributes.find(({ id }) => id === urgency.id),
      both: expect.objectContaining({ name: 'How soon', description: 'Theirs' }),
    },
    'who may see a workspace': {
      // Each side changes another property: we switch off `team_members_can_autojoin`, they flip
      // `is_public`. Both have to come through.
      save: () =>
        saveSharing(project, { original: sharing, edited: { ...sharing, team_members_can_autojoin: false } }),
      theirs: ['PUT', `${home}/access`, { is_public: !sharing.is_public }],
      stored: async () => sharingOf(await get<Project>(home)),
      both: { ...sharing, is_public: !sharing.is_public, team_members_can_autojoin: false },
    },
    'the level at which a workspace is seen': {
      // These two properties make up one level. Ours changes only `team_members_can_observe` from
      // true to false, yet `is_public`, which they have set to true, must end as false: the level
      // chosen here wins as a whole.
      save: () =>
        saveSharing(project, {
          original: { ...sharing, is_public: false, team_members_can_observe: true },
          edited: { ...sharing, is_public: false, team_members_can_observe: false },
        }),
      theirs: ['PUT', `${home}/access`, { is_public: true }],
      stored: async () => sharingOf(await get<Project>(home)),
      both: expect.objectContaining({ is_public: false, team_members_can_observe: false }),
    },
    'the rights on a column': {
      // The change is given as a function of the records, so it can be applied to those last read
      // instead of those known at opening.
      save: () =>
        permissions.update(role, (records) =>
          toggled(records, onGroup(first), { label: '', map: [moving] }, true),
        ),
      theirs: ['POST', `/roles/${role.id}/permissions`, { ...moving, ...onGroup(second) }],
      // Rights that concern no single object have no `object_id` and are left out.
      stored: async () =>
        (await get<Role[]>(`${home}/roles`))
          .find(({ id }) => id === role.id)!
          .permissions.flatMap(({ object_id }) => object_id ?? []),
      both: expect.arrayContaining([first, second]),
    },
    'the answers of a request': {
      // They change the title through the card, we change the address through the request. The
      // list of attributes expected below is exact, so nothing else may turn up there.
      save: () =>
        saveAnswers(request, questions, {
          original: answers,
          edited: { ...answers, [email]: 'jo@mine.example' },
        }),
      theirs: ['PUT', `/cards/${sent.card_id}`, { title: 'Theirs' }],
      stored: () => get<Request>(`/requests/${sent.token}`),
      both: expect.objectContaining({
        title: 'Theirs',
        attributes: [expect.objectContaining({ value: 'jo@mine.example' })],
      }),
    },
  }

  // Its original answers are those the form before has left stored. The others delete the address,
  // which we did not touch; as the form demands it, it has to be sent along with the new title and
  // be there again.
  forms['a request whose team has emptied a demanded answer'] = {
    save: () => {
      const original = { [title]: 'Theirs', [email]: 'jo@mine.example' }
      return saveAnswers(request, questions, { original, edited: { ...original, [title]: 'It sings' } })
    },
    theirs: ['DELETE', `/cards/${sent.card_id}/attributes/${asked[1].attribute!.id}`, {}],
    stored: () => get<Request>(`/requests/${sent.token}`),
    both: expect.objectContaining({
      title: 'It sings',
      attributes: [expect.objectContaining({ value: 'jo@mine.example' })],
    }),
  }

  const asking = { type: 'attribute', label: 'Your number', attribute_id: customer.id }
  // Written before the loop starts, but it does not disturb the exact lists expected above: the
  // form does not ask for this field until the others add the question in the last step.
  await call(`/cards/${sent.card_id}/attributes/${customer.id}`, { method: 'POST', body: { value: 'K-77' } })
  forms['a request whose form now asks for what its team has written'] = {
    save: () => {
      const original = { [title]: 'It sings', [email]: 'jo@mine.example' }
      // `questions` still comes from the form as it was, without the new question. The save must
      // go through all the same and leave 'K-77' in place.
      return saveAnswers(request, questions, { original, edited: { ...original, [title]: 'It rings' } })
    },
    theirs: ['PUT', `${home}/request-forms/${form_id}`, { fields: [...asked, asking] }],
    stored: async () => {
      const { title, attributes } = await get<Request>(`/requests/${sent.token}`)
      return [title, ...attributes.map(({ value }) => value)]
    },
    both: expect.arrayContaining(['It rings', 'K-77']),
  }

  for (const [name, { save, theirs, stored, both }] of Object.entries(forms)) {
    const [method, path, body] = theirs
    expect(await call(path, { method, body }), name).toMatchObject({ status: 200 })
    // Makes the next read by the client fail, once. The reads through `stored` come later and are
    // not hit.
    await post('/test/rules', { path: '/api/1.0/', method: 'GET', status: 502, times: 1 })
    // Whether the save rejects or ends quietly differs between forms and does not matter here;
    // what counts is the alert.
    await Promise.resolve(save()).catch(() => {})
    // Taking the alerts out leaves the list empty for the next form, so each has to raise exactly
    // one of its own.
    await vi.waitFor(() => expect(alerts.splice(0), name).toHaveLength(1))
    // The same save again, with the same original and edited values: a failed attempt must not
    // keep the form from being saved later.
    await save()
    await vi.waitFor(async () => expect(await stored(), name).toEqual(both))
  }
})
