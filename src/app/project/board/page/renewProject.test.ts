/*
 * Lets a second user change views while a board is open and checks that renewProject brings the
 * changes into the records already held, then that a repeat with nothing new emits no change.
 */
import { expect, it, vi } from 'vitest'
import { services } from '@/app/registry'
import { outdateRequests } from '@/store'
import { as } from '../../../../../server/testServer'
import { signIn } from '../../fixtures'
import { renewProject } from './renewProject'

const { cardModelStore, projectMemberStore, projectStore, projectStoreLoader, viewStore } = services

it('renews what belongs to an open workspace in the records that its screens hold, and nothing that is newer', async () => {
  await signIn('ada')
  const { project } = await projectStoreLoader.loadBoard('spring-launch')
  const view = viewStore.query({ name: 'Board' }).first()!
  const ask = await as('ben')
  await ask(`/views/${view.id}`, { method: 'PUT', body: { name: 'Morning' } })
  const { fetch } = globalThis
  // The answer is taken before 'Night' exists and is outdated before it is handed over. So
  // renewProject has to drop it and ask again after its first pause of 1000 ms; the mock is spent
  // by then, and the second request finds the view.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await fetch(...request)
    await ask('/views', { method: 'POST', body: { name: 'Night', public: true, project_id: project.id } })
    outdateRequests()
    return answer
  })
  await renewProject(project, { ended: false })
  expect(view.name).toBe('Morning')
  // The same object and not an equal copy, since screens keep hold of it.
  expect(viewStore.get(view.id)).toBe(view)
  expect(viewStore.query({ name: 'Night' }).length).toBe(1)

  // Every tile follows these. What the server says again is not to draw them all anew.
  const heard = vi.fn()
  for (const store of [projectStore, cardModelStore, projectMemberStore, viewStore])
    store.on('changed', heard)
  await renewProject(project, { ended: false })
  expect(heard).not.toHaveBeenCalled()
})
