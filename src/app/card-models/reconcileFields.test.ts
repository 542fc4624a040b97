/*
 * Checks how a form's edited fields are reconciled with a stored list that has lost some of them.
 */
import { expect, it, vi } from 'vitest'
import { replaceService } from '@/app/registry'
import { reconcileFields } from './reconcileFields'

it('leaves out what a colleague has deleted, and offers the names that were typed for it once', () => {
  const confirm = vi.fn(() => Promise.resolve())
  replaceService('swalService', { confirm })
  const [kept, renamed, untouched] = ['Size', 'Colour', 'Weight'].map((name, id) => ({ name, id: id + 1 }))
  const added = { name: 'New' }
  const edited = [{ ...kept, name: 'Length' }, { ...renamed, name: 'Shade' }, untouched, added]
  const versions = { original: [kept, renamed, untouched], edited, stored: [kept] }
  // The second pass drops ids 2 and 3 again but asks nothing, as the ids told of outlive a call;
  // 'Weight' goes silently because it was unchanged.
  for (const _ of [1, 2]) expect(reconcileFields(versions, []).edited).toEqual([edited[0], added])
  expect(confirm.mock.calls).toEqual([[expect.objectContaining({ text: 'Shade' }), expect.anything()]])
})
