/*
 * Sends changes of card types to the server and puts its answers into the stores. Each action
 * pairs a request with a look-up or a list that can show whether the change took place, and hands
 * both to `write`. Creations and changes meet in `store`, which saves the returned type; removals
 * bring their own `save`. `makeCardModelActions` joins these actions with those for fields into
 * the one service `cardModelActions`.
 */
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, ifGone, write, type Write } from '@/app/common/records/write'
import { sideBySide } from '@/app/common/sideBySide'
import type { Send } from '@/services/apiTypes'
import type { CardModel, Id, Org, Project } from '@/services/records'
import { Matchers } from '@/store'
import { asMade, asSaved, FieldActions } from './fieldActions'

/**
 * Adds the service to the registry's types, so that asking for it by name is checked by the
 * compiler.
 */
declare module '@/app/registry' {
  interface Services {
    cardModelActions: CardModelActions
  }
}

/**
 * The id is all that the actions need of a workspace, so callers need not hold the full record.
 */
type ProjectRef = Pick<Project, 'id'>

/** What people set in a card type. */
export type ModelSettings = Pick<CardModel, 'name'> &
  Partial<
    Pick<CardModel, 'attributes' | 'extends_id' | 'children_default_model_id' | 'indicator' | 'card_color'>
  >

/**
 * Taken from the factory's return type, so a new action in either class shows up here without
 * being declared again.
 */
export interface CardModelActions extends ReturnType<typeof makeCardModelActions> {}

export const makeCardModelActions = () => sideBySide(new ModelActions(), new FieldActions())

/** Writes card types. Nothing changes here before the server has answered. */
class ModelActions extends Injectable(
  'card_modelsService',
  'cardModelStore',
  'cardStore',
  'organizationsService',
  'project_modelsService',
  'swalService',
) {
  createInProject(model: ModelSettings, { id }: ProjectRef): Promise<CardModel> {
    return this.create(model, { project_id: id }, this.project_modelsService.list_enabled_models(id).get)
  }

  createInOrg(model: ModelSettings, { id }: Pick<Org, 'id'>): Promise<CardModel> {
    return this.create(model, { org_id: id }, this.organizationsService.list_models(id).get)
  }

  /** Saves all settings and the whole list of fields: those that it lacks are deleted, with their values. */
  update(model: ModelSettings & Pick<CardModel, 'id'>): Promise<CardModel> {
    // `settingsOf` leaves out the extended type, so it is added here under the name that the
    // request uses. An empty id becomes null, which says that nothing is extended.
    return this.change(model, { ...settingsOf(model), extends_from_id: model.extends_id || null })
  }

  /** Saves some settings and leaves the others, and the fields, as they are. */
  change(
    { id }: Pick<CardModel, 'id'>,
    changes: Partial<Omit<ModelSettings, 'extends_id'>> & { extends_from_id?: CardModel['extends_id'] },
  ): Promise<CardModel> {
    // The request says `extends_from_id` where the record says `extends_id`. The look-up compares
    // with a record, so the value is renamed for it, and fields are brought into their saved form
    // by `asSaved`.
    const { extends_from_id: extends_id, attributes, ...others } = changes
    return this.store({
      send: this.card_modelsService.update_model.prepare({ ...changes, model_id: id }).put,
      lookUp: this.lookUp(id, { ...others, extends_id, attributes: attributes?.map(asSaved) }),
    })
  }

  delete({ id }: Pick<CardModel, 'id'>): Promise<void> {
    // A 412 gets a text of its own; 400 and 403 show the server's message, if it sent one. The
    // handler returns true for what it has shown and false for the rest, so a 403 without a
    // message counts as not handled.
    const alert = this.swalService.makeHttpErrorHandler(({ status, data }) => {
      if (status === 412)
        void this.swalService.error(
          _('This type is being used. You cannot delete it.'),
          _('This type cannot be deleted'),
        )
      else if (data.error && [400, 403].includes(status)) void this.swalService.error(_(data.error))
      else return false
      return true
    })
    const save = () => void this.cardModelStore.removeAll({ id })
    return write({ send: sendRemoval(this.card_modelsService.delete_model(id).delete), save, alert })
  }

  /** Offers a type of one workspace to all workspaces of its team, after asking. */
  async share({ id }: Pick<CardModel, 'id'>): Promise<CardModel> {
    // The request is made after this promise resolves; if it rejects, nothing is sent and `share`
    // rejects as well.
    await this.swalService.confirm({
      title: _('Are you sure?'),
      text: _('This type will be available for all workspaces in your team.'),
      confirmButtonText: _('Yes, share it'),
      startsAtCancel: true,
    })
    const alert = this.swalService.makeAutoHttpErrorHandler([412, 403])
    // A shared type is one that is no longer specific to a workspace; `makePrivate` looks for the
    // opposite value.
    const lookUp = this.lookUp(id, { is_project_specific: false })
    return this.store({ send: this.card_modelsService.share_model(id).put, lookUp, alert })
  }

  makePrivate({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<CardModel> {
    const request = this.card_modelsService.make_model_private.prepare({
      model_id: id,
      project_id: project.id,
    })
    const alert = this.swalService.makeAutoHttpErrorHandler([412, 403])
    return this.store({ send: request.put, lookUp: this.lookUp(id, { is_project_specific: true }), alert })
  }

  enableForProject({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<CardModel> {
    const request = this.project_modelsService.enable_model.prepare({ project_id: project.id, model_id: id })
    return this.store({
      send: request.put,
      lookUp: this.lookUp(id, { used_by: Matchers.contains(project.id) }),
    })
  }

  /** A type of this workspace alone is deleted, a shared one stays for the others. The cards lose their type. */
  disableOrDelete({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<void> {
    const values = { project_id: project.id, model_id: id }
    const { disable_or_delete_model, list_enabled_models } = this.project_modelsService
    const { cardModelStore, cardStore } = this
    // Read before the request, while the store still has the type as it was. A type that the store
    // doesn't hold counts as shared.
    const isOnlyHere = !!cardModelStore.tryGet(id)?.is_project_specific
    // Takes the type out of the store if it was deleted, or else takes this workspace out of
    // `used_by`. That list holds workspace ids, also where the parameter is called `userId`: with
    // [1, 2], leaving workspace 1 gives [2].
    const save = (isDeleted: boolean) => {
      const held = cardModelStore.tryGet(id)
      if (held && isDeleted) cardModelStore.remove(held)
      else if (held)
        cardModelStore.update(held, { used_by: (usedBy) => usedBy.filter((userId) => userId !== project.id) })
      // The cards are gathered into an array before the update, because the update changes the
      // very `model_id` they are found by. Cards of other workspaces keep their type.
      const cards = cardStore.scopedByProject(project).query({ model_id: id }).toArray()
      cardStore.updateMany(cards, { model_id: null })
    }
    return write({
      send: sendRemoval(
        disable_or_delete_model.prepare(values).delete,
        () => true,
        ifGone(list_enabled_models(project.id).get, (one: CardModel) => one.id === id, isOnlyHere),
      ),
      save,
    })
  }

  private lookUp(id: Id, changes: object): Write<CardModel>['lookUp'] {
    return ifChanged(this.card_modelsService.get_model(id).get, changes)
  }

  private store(steps: Write<CardModel>): Promise<CardModel> {
    // `save` comes after the spread, so it replaces one given in `steps`: what is stored is the
    // server's answer, not the values that were sent.
    return write<CardModel>({ ...steps, save: (answer) => this.cardModelStore.upsert(answer) })
  }

  /**
   * `home` is the owner's id under the name that the request expects, `project_id` or `org_id`.
   * `list` reads the types of that same owner, so the search for an already created type looks in
   * the right place.
   */
  private create(model: ModelSettings, home: object, list: Send): Promise<CardModel> {
    const settings = settingsOf(model)
    // The types known beforehand are passed along with the search. Listed types go through
    // `settingsOf` as well, so that both sides of the comparison have the same shape.
    const send = sendOnce(this.card_modelsService.create_model.prepare({ ...settings, ...home }).post, {
      makes: 'type',
      of: JSON.stringify(home),
      known: this.cardModelStore.query(),
      find: foundIn<CardModel>(
        list,
        { ...settings, attributes: settings.attributes.map(asMade) },
        settingsOf,
      ),
    })
    return this.store({ send })
  }
}

/**
 * Fills the gaps so that settings can be sent and compared alike: `{ name: 'Event' }` becomes that
 * name, an empty list of fields and three nulls. `||` turns an empty string into null too, while
 * `??` replaces a list that is missing but keeps an empty one.
 */
const settingsOf = (model: ModelSettings) => ({
  name: model.name,
  attributes: model.attributes ?? [],
  children_default_model_id: model.children_default_model_id || null,
  indicator: model.indicator || null,
  card_color: model.card_color || null,
})
