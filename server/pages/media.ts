import { readdirSync, readFileSync } from 'node:fs'
import { extname } from 'node:path'
import type { FastifyInstance } from 'fastify'

const types: Record<string, string> = { '.mp4': 'video/mp4', '.webm': 'video/webm', '.webp': 'image/webp' }

/** The videos and the previews of the templates; `npm run media` takes them from the application. */
export function mediaPages(app: FastifyInstance): void {
  for (const folder of ['tour', 'templates']) {
    const place = new URL(`../sample/media/${folder}/`, import.meta.url)
    for (const name of readdirSync(place)) {
      app.get(`/static/${folder}/${name}`, (_request, reply) =>
        reply.type(types[extname(name)]).send(readFileSync(new URL(name, place))),
      )
    }
  }
}
