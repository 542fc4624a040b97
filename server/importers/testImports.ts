/*
 * Helpers that take an import through the server as the user ada would. `importFile` uploads a
 * file to the discover route, sends the returned id with a mapping to the import route and waits
 * in `finished` for the end.
 */
import { expect } from 'vitest'
import type { Project } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, exportAs, post, url } from '../testServer.ts'

export async function upload(path: string, name: string, content: string | ArrayBuffer): Promise<unknown> {
  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  const body = new FormData()
  body.append('file', new Blob([content]), name)
  const headers = { Authorization: `Bearer ${token}` }
  return (await fetch(`${url}/api/1.0/importers/${path}`, { method: 'POST', headers, body })).json()
}

export async function finished({ id }: Project) {
  // A failed new workspace keeps the status `error`, so the poll runs out and the test fails.
  // Loading the board afterwards also uses up the import errors, which are told once.
  await expect.poll(() => db.projects.need(id).status).toBeNull()
  return (await (await as('ada'))(`/projects/${id}/board`)).data as Project
}

export async function importFile(name: string, content: string | ArrayBuffer, targets: object[], more = {}) {
  const { file_id } = (await upload('spreadsheet/discover', name, content)) as { file_id: number }
  // Spreading the list gives the keys 0, 1, 2, which are the column numbers. `more` comes last and
  // can replace the mapping or the title.
  const body = { title: 'Imported', discover_file_id: file_id, mapping: { ...targets }, ...more }
  const { data } = await (await as('ada'))('/importers/spreadsheet/import', { method: 'POST', body })
  return finished(data as Project)
}

export const exported = (project: string | number, format: string, attributes?: string[]) =>
  exportAs('ada', `/projects/${project}/export`, { format, attributes })

export const title = { type: 'title' }
export const field = (name: string, attr_type: string) => ({ type: 'attribute', name, attr_type })
