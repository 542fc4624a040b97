import type { ShareLink } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { cardAnswer } from '../cards/answers.ts'
import { descendantsOf, isLive } from '../cards/rules/tree.ts'
import { filterCards } from '../cards/rules/queries.ts'
import { db, secretKey, type StoredCard, type StoredUser, type StoredView } from '../db.ts'
import { Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { boardPayload, projectIn, viewAnswer } from './answers.ts'

type Share = ReturnType<typeof db.shares.need>

function shareIn(call: Call<StoredUser | null>): Share {
  const share = db.shares.first(({ token }) => token === call.value('token'))
  if (!share) throw new Refusal(404, 'This link is no longer shared')
  return share
}

/** Who may change the link, too. */
function ownShare(call: Call): Share {
  const share = shareIn(call)
  demand(call.user, db.projects.need(share.project_id), 'project', 'MANAGE_SHARED_VIEWS')
  return share
}

const objectOf = ({ object_type, object_id }: Share): StoredCard | StoredView =>
  object_type === 'card' ? db.cards.need(object_id) : db.views.need(object_id)

const formsOf = ({ form_ids }: Share): ShareLink['forms'] =>
  db.requestForms.where(({ id }) => form_ids.includes(id)).map(({ id, slug, name }) => ({ id, slug, name }))

const answer = (share: Share): ShareLink => ({
  token: share.token,
  object_type: share.object_type,
  forms: formsOf(share),
})

/** The cards that the link lets strangers see. */
function sharedCards(share: Share): StoredCard[] {
  const project = db.projects.need(share.project_id)
  if (share.object_type === 'card') return descendantsOf(db.cards.need(share.object_id)).filter(isLive)
  const view = db.views.need(share.object_id)
  const board = db.cards.first((card) => card.project_id === project.id && card.ref === (view.card_ref ?? 0))
  const cards = board ? descendantsOf(board).filter(isLive) : []
  const shown = view.include_descendants ? cards : cards.filter(({ parent_id }) => parent_id === board?.id)
  return filterCards(shown, view.filter, null)
}

openRoute('share_objects.get', 'GET', (call) => {
  const share = shareIn(call)
  const project = db.projects.need(share.project_id)
  const object = objectOf(share)
  const streamOf = (cardId: number) => db.stream.where(({ card_id }) => card_id === cardId)
  return {
    ...answer(share),
    object: {
      ...(share.object_type === 'card'
        ? { ...cardAnswer(object as StoredCard, null), stream: streamOf(object.id) }
        : viewAnswer(object as StoredView)),
      project_id: project.id,
      project: { ...boardPayload(project, null, null), members: [], views: [] },
    },
  }
})

openRoute('share_objects.list_cards', 'GET', (call) =>
  call.page(sharedCards(shareIn(call))).map((card) => cardAnswer(card, null)),
)

route('share_objects.create', 'POST', (call) => {
  const project = projectIn(call)
  demand(call.user, project, 'project', 'MANAGE_SHARED_VIEWS')
  const object_type = call.text('object_type') === 'view' ? 'view' : 'card'
  const place = { project_id: project.id, object_type, object_id: call.number('object_id') } as const
  const held = db.shares.first(
    (share) => share.object_type === object_type && share.object_id === place.object_id,
  )
  const share = held ?? db.shares.insert({ ...place, token: secretKey(), form_ids: [] })
  const object = objectOf(share)
  if (object.project_id !== project.id) throw new Refusal(404, 'There is no such object in this workspace')
  object.share_token = share.token
  return answer(share)
})

route('share_objects.delete', 'DELETE', (call) => {
  const share = ownShare(call)
  objectOf(share).share_token = null
  db.shares.delete(share.id)
})

route('share_objects.add_form', 'POST', (call) => {
  const share = ownShare(call)
  const form = db.requestForms.need(call.number('request_form_id'))
  if (!share.form_ids.includes(form.id)) share.form_ids.push(form.id)
  return answer(share)
})

route('share_objects.remove_form', 'DELETE', (call) => {
  const share = ownShare(call)
  share.form_ids = share.form_ids.filter((id) => id !== call.number('request_form_id'))
  return answer(share)
})
