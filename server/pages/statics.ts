/*
 * Registers the routes under /static for pictures, one locale script and the PDF viewer. The
 * pictures are drawn by functions when a request comes in and go out as SVG although their
 * addresses end in .png, so the explicit content type is what lets a browser show them. The viewer
 * route draws nothing: it checks the address it is given and redirects to it.
 */
import type { FastifyInstance } from 'fastify'
import {
  avatarPicture,
  bannerPattern,
  logoPicture,
  creatorPictures,
  mailToCardPicture,
  recurringCardPicture,
} from '../files/pictures.ts'
import { isLocalOrigin, publicOrigin } from '../origins.ts'
import { badRequest } from '../refusal.ts'

/** One language beyond those that come with the application. */
const italian = {
  Cancel: [null, 'Annulla'],
  Cards: [null, 'Schede'],
  Delete: [null, 'Elimina'],
  Edit: [null, 'Modifica'],
  Save: [null, 'Salva'],
  Search: [null, 'Cerca'],
  Workspace: [null, 'Spazio di lavoro'],
}

export function staticPages(app: FastifyInstance): void {
  app.get('/static/img/guest-avatar.png', (_request, reply) =>
    reply.type('image/svg+xml').send(avatarPicture('Guest', 4)),
  )

  app.get('/static/img/org-banner-bg-grey.png', (_request, reply) =>
    reply.type('image/svg+xml').send(bannerPattern()),
  )

  app.get('/static/img/create-card-by-email.png', (_request, reply) =>
    reply.type('image/svg+xml').send(mailToCardPicture()),
  )

  // The picture is the same for all five suffixes; they differ in address alone.
  for (const suffix of ['', '_fr', '_de', '_es', '_it']) {
    app.get(`/static/img/make-card-recurring${suffix}.png`, (_request, reply) =>
      reply.type('image/svg+xml').send(recurringCardPicture()),
    )
  }

  for (const [name, picture] of Object.entries(creatorPictures)) {
    app.get(`/static/img/${name}.png`, (_request, reply) => reply.type('image/svg+xml').send(picture()))
  }

  for (const density of ['', '1.5x', '2x']) {
    app.get(`/static/navbar-logo-black${density}.png`, (_request, reply) =>
      reply.type('image/svg+xml').send(logoPicture()),
    )
  }

  // JSON is also a valid JavaScript literal, so the catalog can be assigned to a global variable
  // as it stands.
  app.get('/static/locales/it/all.js', (_request, reply) =>
    reply.type('text/javascript').send(`var LOCALE_IT_CATALOG = ${JSON.stringify(italian)};`),
  )

  // Browsers show such files by themselves.
  app.get<{ Querystring: { url?: string } }>('/static/pdfjs/viewer.html', (request, reply) => {
    const { url = '' } = request.query
    // new URL throws on text it cannot parse, so canParse asks first and null stands for a bad
    // address. A relative path is resolved against the public origin, while an absolute address
    // keeps its own, which the check below then tests.
    const address = URL.canParse(url, publicOrigin(request)) ? new URL(url, publicOrigin(request)) : null
    if (!address || !isLocalOrigin(address.origin))
      throw badRequest('"url" must be an address of this server')
    return reply.redirect(address.href)
  })
}
