/*
 * Creates and withdraws share links, and answers guests who open one. A share record ties a token
 * to one card or view of a project, along with the request forms offered beside it. The open
 * routes find the share by its token alone and build the answer from the stored object at that
 * moment, so a link shows the present state. The other routes need a signed-in user, and the token
 * is also kept on the shared object, where creating and deleting must keep it in step.
 */
import type { ShareLink } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { childrenOf, isLive, projectOf } from '../cards/rules/tree.ts'
import { db, secretKey, type StoredCard, type StoredUser, type StoredView } from '../db.ts'
import { forbidden, Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { mayReadView, projectAllowing } from './answers.ts'
import { guestProject, wholeCard } from './guestAnswers.ts'
import { cardInView, cardsOfView, sharedView } from './sharedView.ts'

type Share = ReturnType<typeof db.shares.need>

/**
 * The user may be null, since guests come through here too; holding the token is what counts.
 */
function shareIn(call: Call<StoredUser | null>): Share {
  const share = db.shares.first(({ token }) => token === call.value('token'))
  if (!share) throw new Refusal(404, 'This link is no longer shared')
  return share
}

/** A link lets people in, so it belongs to whoever manages the members. */
function ownShare(call: Call): Share {
  const share = shareIn(call)
  demand(call.user, db.projects.need(share.project_id), 'project', 'ACCESS')
  return share
}

const objectOf = ({
  object_type,
  object_id,
}: Pick<Share, 'object_type' | 'object_id'>): StoredCard | StoredView =>
  object_type === 'card' ? db.cards.need(object_id) : db.views.need(object_id)

/**
 * Forms are looked up by id each time, so a renamed form shows its new name and an id without a
 * form is passed over.
 */
const formsOf = ({ form_ids }: Share): ShareLink['forms'] =>
  db.requestForms.where(({ id }) => form_ids.includes(id)).map(({ id, slug, name }) => ({ id, slug, name }))

const answer = (share: Share): ShareLink => ({
  token: share.token,
  object_type: share.object_type,
  forms: formsOf(share),
})

function sharedCard(card: StoredCard) {
  // Children that are not live are left out.
  const children = childrenOf(card).filter(isLive)
  // A card whose parent is not found stands in as its own board.
  const project = guestProject(projectOf(card), db.cards.get(card.parent_id) ?? card, children)
  // Groups of the board that hold neither the card nor one of its children are dropped from the
  // answer.
  const used = new Set([card, ...children].flatMap(({ groups }) => groups.map(({ id }) => id)))
  return {
    ...wholeCard(card),
    children: children.map(wholeCard),
    project: { ...project, board_groups: project.board_groups?.filter(({ id }) => used.has(id)) },
    group_types: project.group_types,
    activities: [],
  }
}

openRoute('share_objects.get', 'GET', (call) => {
  const share = shareIn(call)
  const { object_type, object_id } = share
  const object =
    object_type === 'card' ? sharedCard(db.cards.need(object_id)) : sharedView(db.views.need(object_id))
  return { ...answer(share), object }
})

openRoute('share_objects.list_cards', 'GET', (call) => {
  const { object_type, object_id } = shareIn(call)
  if (object_type !== 'view') throw new Refusal(404, 'This link shares no view')
  const view = db.views.need(object_id)
  // Paging comes first, so that just the cards of the requested page are converted.
  return call.page(cardsOfView(view)).map((card) => cardInView(card, view))
})

route('share_objects.create', 'POST', (call) => {
  const project = projectAllowing(call, 'ACCESS')
  // Anything but "view" is taken for a card.
  const object_type = call.text('object_type') === 'view' ? 'view' : 'card'
  const place = { project_id: project.id, object_type, object_id: call.number('object_id') } as const
  const object = objectOf(place)
  // ACCESS was checked for the named project alone, so an object from elsewhere must be turned
  // away here.
  if (object.project_id !== project.id) throw new Refusal(404, 'There is no such object in this workspace')
  // Managing the members does not open a colleague's private view.
  if (object_type === 'view' && !mayReadView(call.user, object as StoredView)) throw forbidden()
  // An object has at most one link through this route: sharing it again returns the same token,
  // and links already handed out keep working.
  const held = db.shares.first(
    (share) => share.object_type === object_type && share.object_id === place.object_id,
  )
  const share = held ?? db.shares.insert({ ...place, token: secretKey(), form_ids: [] })
  object.share_token = share.token
  return answer(share)
})

route('share_objects.delete', 'DELETE', (call) => {
  const share = ownShare(call)
  // The object has to be found through the share, so its token is cleared before the share goes.
  objectOf(share).share_token = null
  db.shares.delete(share.id)
})

route('share_objects.add_form', 'POST', (call) => {
  const share = ownShare(call)
  const form = db.requestForms.need(call.number('request_form_id'))
  if (form.project_id !== share.project_id) throw new Refusal(404, 'There is no such form in this workspace')
  // Adding a form twice leaves it in the list once.
  if (!share.form_ids.includes(form.id)) share.form_ids.push(form.id)
  return answer(share)
})

route('share_objects.remove_form', 'DELETE', (call) => {
  const share = ownShare(call)
  share.form_ids = share.form_ids.filter((id) => id !== call.number('request_form_id'))
  return answer(share)
})
