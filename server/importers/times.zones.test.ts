/*
 * Checks that times without a zone are read as local time, stored in UTC and exported as local
 * time again, across a change of clocks.
 */
import { afterEach, expect, test } from 'vitest'
import { db } from '../db.ts'
import { exported, field, importFile, title } from './testImports.ts'

const zone = process.env.TZ
afterEach(() => {
  process.env.TZ = zone
})

// On that Sunday, New York puts its clocks forward.
test.each([
  ['America/New_York', '2026-03-08 04:30:00', '2026-03-08 21:15:00'],
  ['Europe/Berlin', '2026-03-07 22:30:00', '2026-03-08 16:15:00'],
  ['Asia/Kolkata', '2026-03-07 18:00:00', '2026-03-08 11:45:00'],
])('in %s, times of day arrive as they are written, and leave so', async (TZ, start, end) => {
  // Node takes up a new `TZ` while running, so the server in this process changes its zone as
  // well.
  process.env.TZ = TZ
  const cells = [
    '07.03.2026 23:30 – 08.03.2026 5:15 PM',
    '2026-03-08T17:15:00',
    '2026-03-08T12:00Z',
    '30.02.2026 9:00',
  ]
  const targets = [title, field('When', 'date')]
  const project = await importFile(
    'a.csv',
    ['T;When', ...cells.map((cell) => `Call;${cell}`)].join('\n'),
    targets,
  )
  const values = ({ id }: { id: unknown }) =>
    db.cards
      .where(({ project_id, parent_id }) => project_id === id && parent_id !== null)
      .map(({ attributes }) => attributes.at(0)?.value)
  // In New York, 23:30 on 7 March is five hours behind UTC and is stored as 04:30, but 17:15 the
  // next day is four behind and becomes 21:15. The time ending in `Z` is kept as written, and 30
  // February gives no value.
  expect(values(project)).toEqual([{ start, end }, end, '2026-03-08T12:00Z', undefined])

  const file = await (await exported(project.id, 'csv', ['title', 'When'])).text()
  expect(file).toContain('"2026-03-07 23:30:00 – 2026-03-08 17:15:00"')
  const again = await importFile('b.csv', file, targets)
  expect(values(again)).toEqual([{ start, end }, end, '2026-03-08 12:00:00', undefined])
})
