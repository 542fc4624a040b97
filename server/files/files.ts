import type { FastifyInstance } from 'fastify'
import type { StoredFile as FileRecord } from '../../src/services/records.ts'
import { fileAnswer } from './answers.ts'
import { db, secretKey, type StoredFile, type StoredProject } from '../db.ts'
import { projectIn } from '../projects/answers.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { permissionsIn } from '../rights.ts'
import { route } from '../routes.ts'
import { avatarPicture, coverPicture } from './pictures.ts'

export function storeFile(
  { name, mimetype, data }: Pick<StoredFile, 'name' | 'mimetype' | 'data'>,
  project: StoredProject | null,
): FileRecord {
  const key = secretKey()
  return fileAnswer(db.files.insert({ key, name, mimetype, data, project_id: project?.id ?? null }))
}

/** The address of a generated picture. */
export const coverUrl = (name: string): string => `/files/covers/${encodeURIComponent(name)}.svg`

route('project_files.upload_file', 'POST', (call) => {
  const project = projectIn(call)
  // Files hang on fields, comments and texts: who may write none of them has no place for one.
  if (!permissionsIn(call.user, project).some(({ actions }) => actions.length)) throw forbidden()
  if (!call.files.length) throw badRequest('No file was sent')
  return call.files.map((file) => storeFile(file, project))
})

route('project_files.list_files', 'GET', (call) => {
  const project = projectIn(call)
  const search = (call.optionalText('search') ?? '').toLowerCase()
  return db.files
    .where(({ project_id, name }) => project_id === project.id && name.toLowerCase().includes(search))
    .map(fileAnswer)
})

/** Files are opened by the browser itself, without a token: their address is the key. */
export function filePages(app: FastifyInstance): void {
  app.addHook('onSend', async (request, reply) => {
    // A file that somebody uploads must not run in the name of who looks at it.
    if (request.routeOptions.url?.startsWith('/files/'))
      reply.header('Content-Security-Policy', "script-src 'none'")
  })
  app.get<{ Params: { id: string } }>('/files/avatars/:id.svg', ({ params }, reply) => {
    const user = db.users.need(params.id)
    return reply.type('image/svg+xml').send(avatarPicture(user.display_name || user.username, user.id))
  })
  app.get<{ Params: { name: string } }>('/files/covers/:name.svg', ({ params }, reply) =>
    reply.type('image/svg+xml').send(coverPicture(params.name)),
  )
  app.get<{ Params: { key: string; name: string }; Querystring: { download?: string } }>(
    '/files/:key/:name',
    ({ params, query }, reply) => {
      const file = db.files.first(({ key }) => key === params.key)
      if (!file) throw new Refusal(404, 'There is no such file')
      if (query.download !== undefined) reply.header('Content-Disposition', 'attachment')
      return reply.type(file.mimetype ?? 'application/octet-stream').send(file.data)
    },
  )
}
