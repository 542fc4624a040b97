/*
 * Checks which answers count as missing, how a stored request turns back into answers, and which
 * steps are reached. `asking` gives each attribute the id of its question plus 100, so a mix-up of
 * the two ids shows.
 */
import { expect, it } from 'vitest'
import '@/app/attributes'
import type { Attribute, Request, RequestForm, RequestFormField } from '@/services/records'
import { missingFields, valuesOf } from './answers'
import { formToAttributeGroup } from './RequestFormAttributeGroup'
import { stepsOf } from './tracking/steps'

const asking = (id: number, type: Attribute['type'], more = {}): RequestFormField => ({
  id,
  type: 'attribute',
  label: `Question ${id}`,
  required: true,
  attribute: { id: id + 100, type, name: type, ...more },
})

it.each([
  ['text', undefined, true],
  ['text', '  ', true],
  ['files', [], true],
  ['number', 0, false],
  ['bool', undefined, false],
] as const)('a required %s field that holds %j is missing: %s', (type, answer, isMissing) => {
  expect(missingFields({ fields: [asking(1, type)] }, { 1: answer })).toHaveLength(Number(isMissing))
})

it('gives back the answers of a request as they were sent, and nothing that was captured', () => {
  const fields = [
    { id: 1, type: 'title', label: 'Subject' },
    asking(2, 'number'),
    asking(3, 'group_type', { group_type_id: 9 }),
    { ...asking(4, 'text'), type: 'browser' },
    asking(5, 'text'),
  ]
  // Value 104 belongs to the captured field and group 31 to a type that no question asks for, so
  // both must drop out. Question 5 has no value and gets no key, while the 0 of question 2 stays.
  const request = {
    form: { fields },
    title: 'It hums',
    attributes: [
      { id: 102, value: 0 },
      { id: 104, value: 'Some browser' },
    ],
    groups: [
      { id: 30, type_id: 9 },
      { id: 31, type_id: 8 },
    ],
  } as Request
  const answers = formToAttributeGroup(request.form).formatObjToServer(valuesOf(request))
  expect(answers).toEqual({ 1: 'It hums', 2: 0, 3: [30] })
})

it.each([
  [2, 'A* B* C'],
  [9, 'A B C'],
  [null, 'C A B'],
])('with the card in group %s the steps are %s', (current_group_id, expected) => {
  // Given as C, A, B to show the sorting. Group 2 is at index 1 once sorted, so A and B are
  // reached; group 9 is not found, so none is; without a group the given order stays.
  const tracking_groups = [3, 1, 2].map((id) => ({ id, position: id, title: 'ABC'[id - 1] }))
  const steps = stepsOf({ form: { tracking_groups } as RequestForm, current_group_id })
  expect(steps.map(({ title, isReached }) => title + (isReached ? '*' : '')).join(' ')).toBe(expected)
})
