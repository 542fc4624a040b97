/*
 * Checks in which order a group of fields reports a write: listeners get the card, then the
 * caller's `done` runs, while a refused write reaches `failed` alone.
 */
import { expect, it } from 'vitest'
import '@/app/attributes'
import { makeCard } from '@/app/card/store/fixtures'
import { replaceService } from '@/app/registry'
import type { Attribute } from '@/services/records'
import { ModelAttributeGroup } from './ModelAttributeGroup'

it('tells of a value when the server has taken it', () => {
  const heard: unknown[] = []
  // This service answers within the call, so `heard` is complete once `set` returns.
  replaceService('cardActions', {
    setAttribute: (_card, _field, value, done, failed) => (value === 'bad' ? failed?.(undefined) : done?.()),
  })
  const field: Attribute = { id: 1, name: 'Place', type: 'text' }
  const [fields, card] = [new ModelAttributeGroup(null, null, [field]), makeCard(5)]
  fields.listen((changed) => heard.push(changed))
  const set = (value: string) =>
    fields.setObjAttribute(
      card,
      field,
      value,
      () => heard.push('done'),
      () => heard.push('failed'),
    )
  set('good')
  set('bad')
  // Two writes but one card: 'bad' told the listeners nothing.
  expect(heard).toEqual([card, 'done', 'failed'])
})
