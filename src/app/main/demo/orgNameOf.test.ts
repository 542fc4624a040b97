/*
 * Checks which organisation name an e-mail address leads to. The mocked translation only fills in
 * the name, so the expected texts are plain English.
 */
import { expect, it, vi } from 'vitest'
import { orgNameOf } from './orgNameOf'

vi.mock('@/app/common/translation', () => ({
  _: (text: string, { name }: { name: string }) => text.replace('{name}', name),
}))

it.each([
  ['jo@mail.acme.com', 'acme'],
  ['jo@acme.co.uk', 'acme'],
  ['jo@co.uk', 'co'],
  ['jo@intranet', 'intranet'],
  ['jo@gmail.com', "jo's team"],
  ['jo@hotmail.co.uk', "jo's team"],
])('%s signs up for %s', (email, name) => expect(orgNameOf(email)).toBe(name))
