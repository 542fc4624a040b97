/*
 * Copies a project in two passes over its cards. The first inserts the clones and notes old and
 * new ids; the second rewrites parents, links and references, which can point to cards inserted
 * later. Between them types, groups, email templates and group actions are copied, as the second
 * pass needs the group map. Forms and public views follow, and only then does takeNewIds work on
 * the copy with the filled maps. Whether the owner stays the same decides what is shared and what
 * is duplicated.
 */
import type { OwnerRef } from '../../src/services/records.ts'
import type { ActionOptions } from '../cards/rules/automations.ts'
import { copiedValues } from '../cards/rules/copies.ts'
import { recount } from '../cards/rules/counters.ts'
import { baseFields, keepOwnFields } from '../cards/rules/fields.ts'
import { startStay } from '../cards/rules/membership.ts'
import { ancestorsOf, topCardOf } from '../cards/rules/tree.ts'
import { db, now, secretKey, type StoredCard, type StoredProject, type StoredUser } from '../db.ts'
import { ownedBy } from '../ownedBy.ts'
import { userRef } from '../user/users.ts'
import { createProject, projectSlug } from './create.ts'
import { copyFields, copyTypes, NewIds, newIds, takeNewIds } from './newIds.ts'
import { createForm, settings } from './requestForms.ts'

interface Target {
  owner: OwnerRef
  team_id: number | null
  title?: string
  isTemplate?: boolean
  withCards: boolean
}

/**
 * Copies a project: boards, groups, contexts, card types, log categories, fields, forms and shared views, and perhaps
 * the cards. Types that the new owner cannot use with the old project are copied for the new one alone.
 */
export function copyProject(source: StoredProject, target: Target, user: StoredUser): StoredProject {
  const { owner, team_id, title = source.title, isTemplate = false, withCards } = target
  const sameOwner = ownedBy(owner)(source)
  // What is passed here wins over the defaults of createProject, so whatever must not carry over
  // from the source needs its own line. A status carried over, for example, would make
  // boardPayload answer without a board. Role ids are cleared for another owner because roles
  // belong to an owner.
  const copy = createProject(user, {
    ...source,
    title,
    slug: projectSlug(title),
    push_id: secretKey(),
    owner,
    team_id,
    created_by: user.id,
    created_at: now(),
    last_activity_at: now(),
    status: null,
    attributes: [],
    is_template: isTemplate,
    is_archived: false,
    include_in_template_library: false,
    ...(source.is_template && !sameOwner && { use_org_attributes: owner.type === 'org' }),
    ...(sameOwner ? {} : { default_org_member_role_id: null, public_role_id: null, is_public: false }),
  })

  const ids = newIds()
  copy.attributes = copyFields(sameOwner ? source.attributes : baseFields(source), ids)
  if (!sameOwner) keepOwnFields(copy)

  // Others see a template and start from it: neither its people nor what was put away there is their business.
  const isForOthers = source.is_template || isTemplate
  // A card is left out if it or a card above it is archived. The top card, whose parent_id is
  // null, does not count, so an archived project can still yield a full template.
  const isLeft = (card: StoredCard | undefined) =>
    !!card &&
    isForOthers &&
    [card, ...ancestorsOf(card)].some(({ is_archived, parent_id }) => is_archived && parent_id !== null)
  // Without cards, only those marked board_created are taken. A card that links to one left out is
  // left out as well. Sorting by ref inserts the clones in the order of the originals.
  const originals = db.cards
    .where(({ project_id, parent_id }) => project_id === source.id && parent_id !== null)
    .filter(({ board_created }) => withCards || board_created)
    .filter((card) => !isLeft(card) && !isLeft(db.cards.get(card.link_id)))
    .sort((a, b) => a.ref - b.ref)
  // createProject has already made the new top card, so the map starts with that pair and children
  // of the old top card find their parent.
  const cards = new NewIds([[source.top_level_card_id, Number(copy.top_level_card_id)]])
  for (const card of originals) {
    const values = copiedValues(card)
    // These override the clone. Comments are not copied, so their number starts at zero, and the
    // token and the request stay with the original. When the copy is for others, member fields go
    // and the copying user becomes the creator.
    const changes = {
      project_id: copy.id,
      self_attributes: card.self_attributes && copyFields(card.self_attributes, ids),
      attributes: values,
      from_request: null,
      share_token: null,
      nb_comments: 0,
      ...(isForOthers && {
        attributes: values.filter(({ type }) => type !== 'members'),
        created_by: userRef(user),
      }),
    }
    cards.set(card.id, db.cards.insert({ ...structuredClone(card), ...changes }).id)
  }
  copyTypes(source, copy, ids, ({ is_project_specific }) => !sameOwner || !!is_project_specific)

  // Takes the groups that sit on copied cards, the top card included, as its id is in the map.
  for (const group of db.groups.where(({ parent_id }) => cards.has(parent_id))) {
    const { id } = db.groups.insert({ ...group, parent_id: cards.of(group.parent_id) })
    ids.groups.set(group.id, id)
  }

  const isOfSource = ({ project_id }: { project_id: number }) => project_id === source.id
  const templates = new NewIds()
  for (const template of db.emailTemplates.where(isOfSource)) {
    templates.set(template.id, db.emailTemplates.insert({ ...template, project_id: copy.id }).id)
  }
  for (const action of db.groupActions.where(({ group_id }) => ids.groups.has(group_id))) {
    // Cloned before the template id is changed, or the source's own action would be altered
    // through the shared options.
    const copied = structuredClone(action)
    const { template } = copied.options as ActionOptions
    if (template) template.id = templates.of(template.id)
    db.groupActions.insert({ ...copied, group_id: ids.groups.of(action.group_id) })
  }

  // True for a card of the source that has no copy. Cards of other projects do not count, so
  // references to them survive.
  const staysBehind = (id: unknown) => !cards.has(id) && db.cards.get(Number(id))?.project_id === source.id
  for (const { id } of originals) {
    const card = db.cards.need(cards.get(id))
    // A card whose parent was not copied moves directly below the new top card.
    card.parent_id = cards.get(card.parent_id) ?? Number(copy.top_level_card_id)
    card.link_id = cards.of(card.link_id)
    // Group ids are still the old ones here. Groups that were not copied can stay only when both
    // projects have the same owner.
    card.groups = card.groups.filter((group) => ids.groups.has(group.id) || sameOwner)
    for (const group of card.groups) startStay(card, db.groups.need(group.id), user)
    card.attributes = card.attributes.flatMap((held) => {
      if (held.type !== 'card' && held.type !== 'relationships') return held
      // A "card" field may hold a single id and "relationships" a list, so flat treats both alike.
      // If 5 was copied as 50 and 9 stayed behind, [5, 9] becomes [50]; a field left with nothing
      // is dropped.
      const linked = [held.value]
        .flat()
        .filter((other) => !staysBehind(other))
        .map(cards.of)
      return linked.length ? { ...held, value: held.type === 'card' ? linked[0] : linked } : []
    })
  }
  for (const task of db.recurringCards.where(({ template_id }) => cards.has(template_id)))
    db.recurringCards.insert({ ...task, project_id: copy.id, template_id: cards.of(task.template_id) })

  // The copy has forms of its own, so that what is sent there lands in it.
  for (const form of db.requestForms.where(isOfSource)) {
    const { id } = createForm(copy, {
      name: form.name,
      ...Object.fromEntries(settings.map((name) => [name, form[name]])),
      add_to_parent_id: cards.get(form.add_to_parent_id) ?? null,
      tracking_group_ids: form.tracking_groups.map((group) => group.id),
      fields: form.fields,
    })
    ids.forms.set(form.id, id)
  }
  for (const view of db.views.where(({ project_id, is_public }) => project_id === source.id && is_public))
    db.views.insert({ ...view, project_id: copy.id, share_token: null })

  takeNewIds(copy, ids)
  topCardOf(copy).default_child_card_model_id = copy.default_child_card_model_id
  // The clones carry the counts of their originals, which no longer fit once cards were left out.
  recount()
  return copy
}
