import { db, secretKey } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { demand } from '../rights.ts'
import { route } from '../routes.ts'
import { cardOf } from './access.ts'
import { changed } from './changed.ts'
import { projectOf } from './rules/tree.ts'

/** Opens a tracking page for a card, as if a form had made it. */
route('cards.create_card_request', 'POST', (call) => {
  const card = cardOf(call)
  const project = projectOf(card)
  demand(call.user, project, 'request', 'CREATE')
  const form = db.requestForms.need(call.number('request_form_id'))
  if (form.project_id !== project.id) throw badRequest('This form belongs to another workspace')
  if (card.from_request) throw badRequest('This card has a request already')
  const email = call.optionalText('email')
  const { token } = db.requests.insert({
    token: secretKey(),
    form_id: form.id,
    card_id: card.id,
    email,
    closed: false,
  })
  card.from_request = { form_id: form.id, token, email }
  changed(call, card, 'request')
  return card.from_request
})

route('cards.delete_card_request', 'DELETE', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'request', 'DELETE')
  db.requests.deleteWhere(({ card_id }) => card_id === card.id)
  card.from_request = null
  changed(call, card, 'request')
})
