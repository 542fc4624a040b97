/*
 * Checks that typed text reaches the device draft, and that a changed draft reaches the text at
 * the next call.
 */
import { expect, it } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { keepDraft, readDraft } from './drafts'
import { unsavedTexts } from './unsavedTexts'
import { useDeviceCopy } from './useDeviceCopy'

it('follows a text whose field has gone, and what another tab makes of it', async () => {
  const field = effectScope()
  field.run(() => useDeviceCopy('card'))
  unsavedTexts.set('card', 'Tin')
  await nextTick()
  // The watcher runs in a detached scope, so the deletion below still drops the draft.
  field.stop()
  expect(readDraft('card')).toBe('Tin')

  unsavedTexts.delete('card')
  await nextTick()
  expect(readDraft('card')).toBe('')

  // The name is already followed, so even an empty draft replaces "Tin box".
  for (const text of ['Tin box', '']) {
    keepDraft('card', text || null)
    useDeviceCopy('card')
    expect(unsavedTexts.get('card')).toBe(text)
  }
})
