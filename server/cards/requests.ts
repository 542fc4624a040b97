/*
 * Turns the answers to a form into a card and lets the sender follow it by a token. A submission
 * passes its checks first, then becomes a card with values and groups, and last gets a request
 * that ties token, form and card together. What senders read is put together from the present form
 * and card at each call, so changes by the team show at once. The sender's address is held in the
 * request and twice on the card, and these copies have to change together. Routes for the team
 * check rights, while those for visitors go by the form's settings or the token.
 */
import type { CardComment, Request, RequestForm, UserRef } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, secretKey, type StoredCard, type StoredRequest, type StoredUser } from '../db.ts'
import { demandAddress } from '../integrations/sendEmail.ts'
import { openForm, stepsNamed } from '../projects/requestForms.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { config } from '../user/config.ts'
import { userRef } from '../user/users.ts'
import { cardOf } from './access.ts'
import { groupAnswer } from './answers.ts'
import { announceChange, changed } from './changed.ts'
import { settle } from './rules/changes.ts'
import { createCard } from './rules/create.ts'
import { choicesIn } from './rules/fieldValues.ts'
import { announce, cardRef, followersOf, record, type Author } from './rules/journal.ts'
import { enter, isInReach } from './rules/membership.ts'
import { valuesOf } from './rules/queries.ts'
import {
  addressFieldOf,
  demandRequired,
  groupsFor,
  keepAnswers,
  keepCaptured,
  targetOf,
  titleIn,
} from './rules/submissions.ts'
import { ancestorsOf, isLive, projectOf, topCardOf } from './rules/tree.ts'
import { postComment } from './stream.ts'

/**
 * The user is null for a visitor without an account, so code that needs an author goes through
 * senderOf.
 */
type OpenCall = Call<StoredUser | null>

/**
 * `sender` is the account that submitted the form, null for a visitor, and left out when the team
 * opens a request for an existing card.
 */
interface Filing {
  form: RequestForm
  card: StoredCard
  email: string | null
  sender?: UserRef | null
}

function addRequest({ form, card, email, sender }: Filing): StoredRequest {
  const token = secretKey()
  card.from_request = { form_id: form.id, token, email, user: sender }
  card.sender_email = email
  // Copied to the card so that the field with the address stays known when the form is changed or
  // deleted.
  card.sender_field_id = addressFieldOf(form)?.attribute?.id
  return db.requests.insert({ token, form_id: form.id, card_id: card.id, email, closed: false })
}

/** Opens a tracking page for a card, as if a form had made it. */
route('cards.create_card_request', 'POST', (call) => {
  const card = cardOf(call)
  const project = projectOf(card)
  demand(call.user, project, 'request', 'CREATE')
  const form = db.requestForms.need(call.number('request_form_id'))
  if (form.project_id !== project.id) throw badRequest('This form belongs to another workspace')
  // A second request would overwrite from_request, while the record of the first still led to the
  // card by its own token.
  if (card.from_request) throw badRequest('This card has a request already')
  addRequest({ form, card, email: call.optionalText('email') })
  changed(call, card, 'request')
  return card.from_request
})

route('cards.delete_card_request', 'DELETE', (call) => {
  const card = cardOf(call)
  demand(call.user, projectOf(card), 'request', 'DELETE')
  // Removes the record, so the token leads nowhere. Clearing from_request as well allows a new
  // request for the card later.
  db.requests.deleteWhere(({ card_id }) => card_id === card.id)
  card.from_request = null
  changed(call, card, 'request')
})

/** A visitor acts as somebody without an account, named by their address. */
function senderOf({ user, sid }: OpenCall, email: string | null): Author {
  const name = email ?? 'anonymous'
  // Has no more than an id and names despite the cast, so code that receives this author cannot
  // count on other properties of a user. The id 0 goes with every visitor and tells none from
  // another.
  const visitor = { id: 0, username: name, display_name: name }
  return { user: user ?? (visitor as StoredUser), sid }
}

/** Of the card, the sender sees what the form asks for and the step that it is in. */
function requestAnswer({ id, token, form_id, card_id, email, closed }: StoredRequest): Request {
  const form = db.requestForms.need(form_id)
  const card = db.cards.need(card_id)
  // Questions of other types, and those whose field is gone, give an empty list and drop out.
  const asked = form.fields.flatMap(({ type, attribute }) => (type === 'attribute' && attribute) || [])
  const groups = card.groups.flatMap((membership) => db.groups.get(membership.id) ?? [])
  const comments = db.stream.where((item) => item.stream_type === 'comment' && item.card_id === card.id)
  // Steps are looked up again by id, so a renamed step appears under its new title. `closed` is
  // also true while the card or one above it is archived, without being stored, so it ends when
  // they are restored. A card in no group of the tracked type has null as its current step.
  return {
    id,
    token,
    form: { ...form, tracking_groups: stepsNamed(form.tracking_groups.map((step) => step.id)) },
    card_id,
    title: card.title,
    email,
    attributes: valuesOf(card).filter((value) => asked.some((field) => field.id === value.id)),
    groups: groups
      .filter(({ type_id }) => asked.some((field) => field.group_type_id === type_id))
      .map(groupAnswer),
    current_group_id: groups.find(({ type_id }) => type_id === form.tracking_group_type_id)?.id ?? null,
    comments: (comments as CardComment[]).filter(({ show_in_request }) => show_in_request),
    closed: closed || [card, ...ancestorsOf(card)].some(({ is_archived }) => is_archived),
  }
}

/** What was answered to the question for the sender's address, on forms that have one. */
function addressIn(call: OpenCall, form: RequestForm): string | null {
  const answer = call.object('data')[addressFieldOf(form)?.id ?? '']
  // A blank text or an answer that is not a text counts as no address.
  return (typeof answer === 'string' && answer.trim()) || null
}

function emailIn(call: OpenCall, form: RequestForm): string | null {
  // The account comes first: a signed-in sender who types another address is still known by that
  // of the account. The separate email of the call is the last resort.
  const email = call.user?.email || addressIn(call, form) || call.optionalText('email')
  if (!email && form.email_required) throw badRequest('Missing email address')
  // It becomes the name under which the sender writes.
  if (email) demandAddress(email)
  return email || null
}

function cardFrom(call: OpenCall, form: RequestForm, email: string | null): StoredCard {
  const answers = call.object('data')
  const told = {
    referrer: call.optionalText('referrer'),
    utm_source: call.optionalText('utm_source'),
    requester_email: email,
  }
  const author = senderOf(call, email)
  const parent = db.cards.get(form.add_to_parent_id)
  // Falls back to the main board when the chosen parent is gone, belongs to another workspace, or
  // is not live, be it by itself or through a card above it. Otherwise new requests would land
  // where nobody looks.
  const board =
    parent?.project_id === form.project_id && [parent, ...ancestorsOf(parent)].every(isLive)
      ? parent
      : topCardOf(db.projects.need(form.project_id))
  const title = titleIn(form, answers) ?? form.name
  // A card type that the workspace no longer uses is passed over, and the card is made without
  // one.
  const model = db.models.first(
    ({ id, used_by }) => id === form.card_model_id && used_by.includes(form.project_id),
  )
  const card = createCard(board, { title, model_id: model?.id }, author)
  // A sender follows the request, not the card.
  db.cardSubscriptions.deleteWhere(({ card_id }) => card_id === card.id)
  // Answers need a card to be kept on, so it exists before they are checked. A refused answer
  // takes the card away again, and the error goes on to the visitor.
  try {
    keepAnswers(card, { form, answers, clearing: false }, author)
  } catch (error) {
    db.cards.delete(card.id)
    throw error
  }
  keepCaptured(card, { form, headers: call.request.headers, told }, author)
  const group = db.groups.get(form.add_card_to_group_id)
  // Comes after the answers, so a group that the visitor chose stands before the form's own. Reach
  // is judged from the board actually used, which may be the fallback.
  if (group && !group.is_archived && isInReach(group, board)) enter(card, group, { author })
  return card
}

/** Makes a request of a new card, and tells those who follow its board. */
function fileRequest(call: OpenCall, { form, card, email }: Filing) {
  const request = addRequest({ form, card, email, sender: call.user && userRef(call.user) })
  settle(card)

  const author = senderOf(call, email)
  // The set tells people once who follow both the card and its board.
  const readers = new Set([...followersOf(card), ...followersOf(db.cards.need(card.parent_id))])
  record(author, card, { verb: 'CREATE', message: '{actor} created {object}', object: cardRef(card) }, [
    ...readers,
  ])
  announce(author, 'card_created', card)
  return requestAnswer(request)
}

openRoute('request_form.post_request', 'POST', (call) => {
  const form = openForm(call, call.number('request_form_id'))
  const email = emailIn(call, form)
  // Stands before cardFrom, so a missing answer is refused before there is a card to clean up.
  demandRequired(form, call.object('data'))
  const request = fileRequest(call, { form, card: cardFrom(call, form, email), email })
  // Without a request page the sender gets neither id nor token: undefined properties are left out
  // of JSON.
  return { ...request, ...(!form.request_page && { id: undefined, token: undefined }) }
})

route('user.contact_support', 'POST', (call) => {
  const form = db.requestForms.first(({ slug }) => slug === config.support_request_form_slug)
  if (!form) throw badRequest('This server has no support form')
  const title = call.text('message')
  // The message becomes the title, and no answers are kept. The card goes straight to the main
  // board, whatever parent the form names.
  const card = createCard(topCardOf(db.projects.need(form.project_id)), { title }, call)
  return fileRequest(call, { form, card, email: call.user.email })
})

openRoute('request_form.list_field_choices', 'GET', (call) => {
  const form = openForm(call, call.number('request_form_id'))
  const project = db.projects.need(form.project_id)
  // `field_id` is the id of the question, not of the field behind it. targetOf leads from one to
  // the other.
  const asked = form.fields.find(({ id, type }) => id === call.number('field_id') && type === 'attribute')
  const field = asked && targetOf(asked, project)
  if (!field) throw new Refusal(404, 'The form has no such field')
  // For a question about groups the choices are groups, for others the values that the field
  // offers.
  return field.type === 'group_type' ? groupsFor(field, project).map(groupAnswer) : choicesIn(project, field)
})

/**
 * An unknown token gives an undefined id, which `need` turns into the 404 for a guessed address.
 */
const requestIn = (call: OpenCall): StoredRequest =>
  db.requests.need(db.requests.first(({ token }) => token === call.text('request_token'))?.id)

/** A request to which its sender may do what a setting of its form allows. */
function openRequest(call: OpenCall, setting: 'allow_comments' | 'editable_after_submit') {
  const request = requestIn(call)
  // Takes `closed` from the answer and not from the record, so an archived card or workspace stops
  // changes too.
  const { form, closed } = requestAnswer(request)
  if (closed) throw forbidden('This request has been closed')
  if (!form[setting]) throw forbidden()
  return { request, form, card: db.cards.need(request.card_id), author: senderOf(call, request.email) }
}

openRoute('request.get_request', 'GET', (call) => requestAnswer(requestIn(call)))

openRoute('request.update_request_fields', 'PUT', (call) => {
  const { request, form, card, author } = openRequest(call, 'editable_after_submit')
  const answers = call.object('data')
  // Looks at this call alone: required answers have to be sent again even when they have not
  // changed.
  demandRequired(form, answers)
  // The address of a sender with an account stays that of the account, whatever the answer says.
  const email = card.from_request?.user ? null : addressIn(call, form)
  // Checked before any answer is kept, so a malformed address leaves the card as it was.
  if (email) demandAddress(email)
  keepAnswers(card, { form, answers, clearing: true }, author)
  // Sets all three copies at once. Later comments take their author's name from the request, so
  // they appear under the corrected address.
  if (email) request.email = card.from_request!.email = card.sender_email = email
  settle(card)
  announceChange(author, card, 'request')
  return requestAnswer(request)
})

openRoute('request.post_comment', 'POST', (call) => {
  const { card, author } = openRequest(call, 'allow_comments')
  return postComment(card, call.text('message'), true, author)
})
