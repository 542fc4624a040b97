/*
 * Tests the e-mail templates and the sending settings of a workspace against a test server, whose
 * rules make chosen requests fail or lose their answers. Before each test Ada signs in and the id
 * of the workspace is read anew. Other users act through requests of their own, past the code
 * under test. Several tests count on the order of requests within a save, because a rule is used
 * up by the first requests that it fits.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import '@/app/project-roles'
import '@/app/project-settings'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services, start } from '@/app/registry'
import type { EmailTemplate, Project } from '@/services/records'
import { Uploading } from '@/services/testUpload'
import { as, post } from '../../../server/testServer'
import emailing from '.'
import { draftOf, listTemplates, saveTemplate } from './emailTemplates'
import { useSending } from './useSending'

replaceService('connectivity', { offline: false })
const alert = vi.spyOn(services.swalService, 'error').mockResolvedValue(true)
start([emailing])

const projectAs = async (user: string) => (await (await as(user))('/projects/support-desk')).data as Project
let id: number
beforeEach(async () => {
  alert.mockClear()
  await signIn('ada')
  id = (await projectAs('ada')).id
})

// The panel has to agree with the server: Dieter lacks the permission and gets a 403. A workspace
// that is a template hides the panel even from Ada, though the server would answer her.
test.each([
  ['ada', false, true],
  ['ada', true, false],
  ['dieter', false, false],
])('%s (in a template: %s) is offered the panel: %s', async (user, is_template, isOffered) => {
  // Takes the last panel of the list, so emailing has to be the last module to add one.
  const panel = services.projectSettingsPanels.get().at(-1)!
  expect(panel.enabled!({ ...(await projectAs(user)), is_template })).toBe(isOffered)
  const { status } = await (await as(user))(`/projects/${id}/email-templates/smtp-connection`)
  expect(status).toBe(user === 'ada' ? 200 : 403)
})

/**
 * Without an id the save creates a template. Its texts equal those of a known one, so a look-up by
 * texts alone would find the wrong template. The original matters just for updates and may be the
 * draft itself.
 */
function newTemplate(known: EmailTemplate[]) {
  const draft = { ...draftOf(known[0]), id: undefined }
  return { draft, original: draft, known }
}

// A refusal by status, a refusal inside a successful answer, and an answer that never arrives.
test.each([
  [{ status: 422, error: 'Too long' }, 'Too long'],
  [{ answer: { error: 'Too long' } }, 'Too long'],
  [{ loseAnswer: 500 }, expect.stringContaining('may have been saved')],
])('a save that meets %o has failed, and says so', async (rule, message) => {
  const known = await listTemplates(id)
  await post('/test/rules', { path: '/email-templates', ...rule })
  await expect(saveTemplate(id, newTemplate(known))).rejects.toThrow()
  // Compares the whole list of calls, so a second message for the same failure would fail the
  // test.
  expect(alert.mock.calls.map(([text]) => text)).toEqual([message])
})

test('a template whose answer got lost is not made again', async () => {
  const known = await listTemplates(id)
  const template = newTemplate(known)
  const { draft } = template
  const names = async () => (await listTemplates(id)).map(({ name }) => name)
  const twice = [...known.map(({ name }) => name), draft.name]

  // The template is made but its answer is lost, and the look-up that should settle the matter
  // fails too. So the first save has to end in doubt.
  await post('/test/rules', [
    { path: '/email-templates', method: 'POST', times: 1, loseAnswer: 0 },
    { path: '/email-templates', method: 'GET', times: 1, status: 502 },
  ])
  await expect(saveTemplate(id, template)).rejects.toThrow('may have been saved')
  // The same draft object marks this as another try, so the list still grows by one. The fresh
  // draft further down has equal texts but is a new template.
  await saveTemplate(id, template)
  expect(await names()).toEqual(twice)
  await saveTemplate(id, newTemplate(known))
  expect(await names()).toEqual([...twice, draft.name])
})

test('a template that is changed further after a lost answer has its files once', async () => {
  vi.stubGlobal('XMLHttpRequest', Uploading)
  const known = await listTemplates(id)
  const draft = draftOf(known[0])
  const template = { draft, original: draftOf(known[0]), known }
  draft.newFiles = [new File(['Hello'], 'hello.txt'), new File(['Bye'], 'bye.txt')]
  await post('/test/rules', [
    { path: '/email-templates', method: 'PUT', times: 1, loseAnswer: 502 },
    // A change reads the template first.
    { path: '/email-templates', method: 'GET', times: 1 },
    { path: '/email-templates', method: 'GET', times: 1, status: 502 },
  ])
  await expect(saveTemplate(id, template)).rejects.toThrow()
  draft.name = 'Greeting'
  // Both files have arrived by now. The second save therefore has to leave hello.txt alone without
  // sending it again, and to delete bye.txt by the id that it has got on the server.
  draft.newFiles.pop()
  await saveTemplate(id, template)
  const saved = await listTemplates(id)
  expect(saved).toHaveLength(known.length)
  const files = saved.find(({ name }) => name === 'Greeting')!.attachments
  expect(files.map(({ file }) => file.name)).toEqual(['hello.txt'])
})

test('a template keeps what a colleague has changed in it meanwhile', async () => {
  const known = await listTemplates(id)
  const original = draftOf(known[0])
  // Differs from the original in its subject alone, so the name that Ben changes next has to
  // survive, though Ada's draft still holds the old one.
  const draft = { ...original, subject: 'From Ada' }
  const { name, subject, body } = { ...known[0], name: 'By Ben' }
  const path = `/projects/${id}/email-templates/${draft.id}`
  await (
    await as('ben')
  )(path, { method: 'PUT', body: { name, subject, body } })
  await saveTemplate(id, { draft, original, known })
  expect((await listTemplates(id))[0]).toMatchObject({ name, subject: 'From Ada', body })
})

test('a connection is wiped only by one who has seen it and chose the built-in sender', async () => {
  const ada = await as('ada')
  const path = `/projects/${id}/email-templates/smtp-connection`
  const connection = { server: 'mail.example.com', port: 587, password: 'secret', use_tls: true }
  await ada(path, { method: 'POST', body: connection })
  // Refuses one request to the connection's address, whichever comes next.
  const fail = () => post('/test/rules', { path, times: 1, status: 403 })

  await fail()
  const { form, loading, saving, canSave, save } = effectScope().run(() => useSending(id))!
  // Neither save may go out: the first comes before the settings are read, the second after
  // reading has failed.
  save()
  await expect.poll(() => loading.state).toBe('failed')
  save()
  expect(saving.state).toBe('init')

  await loading.load()
  expect(form).toMatchObject({ isCustom: true, connection })
  form.connection.server = ''
  expect(canSave()).toBe(false)

  form.connection.server = 'smtp.example.com'
  // Hits the read with which a save begins, so the connection on the server stays as it was and
  // the form can be saved again.
  await fail()
  save()
  await expect.poll(canSave).toBe(true)
  expect((await ada(path)).data).toMatchObject(connection)
  save()
  await expect.poll(() => saving.state).toBe('saved')
  expect((await ada(path)).data).toMatchObject({ ...connection, server: 'smtp.example.com' })

  // Now the form stands for a server of null, and the stored connection is not merged into what is
  // sent.
  form.isCustom = false
  save()
  await expect.poll(async () => (await ada(path)).data).toBeNull()
})
