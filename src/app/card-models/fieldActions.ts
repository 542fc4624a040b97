/*
 * Sends each change of a field or of a container layout to the server and then writes the answer
 * into the card type store. `request` picks the service and the address by the owner, which is a
 * card type or the base model that stands for a workspace or an organisation. Each public method
 * hands `write` a way to send and a `save`, and some add a `lookUp` that reads from the server
 * whether the change is already there. Creating with a position takes two requests, since a field
 * needs its id before it can be moved.
 */
import { appEvents } from '@/app/common/appEvents'
import { forgettable } from '@/app/common/records/forgettable'
import { sendAgain, sendOnce, sendRemoval, type Creation } from '@/app/common/records/sendOnce'
import { atLeast, holds, orAgain, quietly, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { ApiRequest, Send } from '@/services/apiTypes'
import type { Attribute, CardModel, ContainerLayout, Project } from '@/services/records'
import { isEqual } from '@/store'

type NewField = Omit<Attribute, 'id'>

type Action =
  | 'create_attributes'
  | 'update_attribute'
  | 'move_attribute'
  | 'change_owner'
  | 'delete_attribute'
  | 'update_attribute_containers'
/**
 * The part of a service that `request` uses. The services are cast to it, so the compiler does not
 * notice when one of them lacks an action of that name.
 */
type Actions = Record<Action, { prepare(values: object): ApiRequest }>

interface Layout {
  /**
   * Either one layout as an array or a record of layouts by workspace id; `layOut` tells them
   * apart by `Array.isArray`.
   */
  containers: ContainerLayout | Record<string, ContainerLayout>
  attributes: Attribute[]
}

/** What a new field can be known by. The server has another name for multiple choices, and may add options. */
export const asMade = ({ name, type, options }: Partial<Attribute>) => ({
  name,
  type: type === 'group_type_multiple_choice' ? 'group_type' : type,
  options: atLeast(options),
})

/** What the server finds out about a formula. */
const findings = ['computing', 'parse_error', 'type_hint']
/**
 * Drops what the server adds by itself: `{ computing: true, one_group_per_card: false }` becomes
 * `{ one_group_per_card: false }`. Missing options become an empty object.
 */
const chosenOptions = (options?: object | null) =>
  Object.fromEntries(Object.entries(options ?? {}).filter(([name]) => !findings.includes(name)))
/**
 * Stands as a test where `holds` would otherwise get a value. Both sides lose the findings first,
 * so a formula that the server is still computing compares equal to the one that was sent.
 */
const hasOptions = (options?: object | null) => (held: unknown) =>
  isEqual(chosenOptions(held as object), chosenOptions(options))

/** What the server holds of a field that it has taken. Only this device notes down whose it is. */
export const asSaved = (field: Partial<Attribute>) => ({
  ...field,
  model_id: undefined,
  model_is_base: undefined,
  model_name: undefined,
  // The server finds out.
  valid_options: undefined,
  options: hasOptions(field.options),
  ...(!field.id && asMade(field)),
})

/**
 * Writes the fields of card types, workspaces and organisations, and the containers in which card views lay them out.
 * Without a card type, those of the workspace are meant.
 */
export class FieldActions extends Injectable(
  'card_modelsService',
  'cardGroupTypeStore',
  'cardModelStore',
  'organizationsService',
  'projectsService',
) {
  /**
   * Without a position the field joins its owner as soon as it is created. With one, it enters the
   * store only when `place` has its answer.
   */
  createAttribute(
    project: Project,
    model: CardModel | null,
    field: NewField,
    position?: number | null,
  ): Promise<Attribute> {
    const { cardModelStore } = this
    const owner = this.ownerOf(project, model)
    // The ids of all fields that cards of the type show before the request, inherited ones
    // included. `save` takes any other id in the answer for a new field.
    const known = new Set(cardModelStore.getExtendedModelAttributes(model, project).map(({ id }) => id))
    const { post } = this.request('create_attributes', project, owner, { attributes: [field] })
    // Looks for the field among those that the owner has on the server. It returns a list because
    // `save` expects the same shape as the answer to the post, and undefined if nothing matches.
    const find: Creation<Attribute[]>['find'] = async (isNew) => {
      const { attributes = [] } = await cardModelStore.loader().reload(owner)
      const made = attributes.find((one) => isNew(one) && holds(one, asMade(field)))
      return made && [made]
    }
    // Tells creations apart by owner and whole content, so the same field made for another owner
    // gets a different key.
    const of = `${owner.id} ${JSON.stringify(field)}`
    const save = (data: Attribute[]) => {
      // The answer may list all fields of the owner, with those that other creations are about to place.
      const unknown = data.filter(({ id }) => !known.has(id))
      // With fields 1 and 2 known and an answer of 1, 2, 5 "Guests" and 6 "Venue", creating
      // "Guests" picks 5, where the last unknown one would be 6. That one serves only if no name
      // matches, and the first of the answer only if nothing is unknown.
      const created = unknown.findLast(({ name }) => name === field.name) ?? unknown.at(-1) ?? data[0]
      this.loadChoices(project, created)
      // Position 0 is a position too, hence the comparison with null. The field is not added to
      // the store here, as `place` does that.
      if (position != null) return created
      cardModelStore.addAttributes(cardModelStore.get(owner.id), data)
      return cardModelStore.getAttribute(created.id) ?? created
    }
    const creation = write({
      send: sendOnce(post, { makes: 'field', of, known: owner.attributes, find }),
      save,
    })
    if (position == null) return creation
    const place = (created: Attribute) =>
      this.place(project, model, created, field.container ?? null, position, true)
    // The move needs the id from the first answer, so it is not sent if the creation fails.
    return forgettable(creation.then(place))
  }

  /**
   * The owner comes from the field and not from the model passed in, because a field that a type
   * shows may belong to a type that it extends or to a base model.
   */
  updateAttribute(project: Project | null, _model: CardModel | null, field: Attribute): Promise<void> {
    const { id, name, description, default_value, is_pii } = field
    // The findings are the server's own, so they are not sent back to it.
    const options = field.options && chosenOptions(field.options)
    const owner = this.cardModelStore.getAttributeOwner(field)
    const changes = { name, description, default_value, is_pii, options }
    const request = this.request('update_attribute', project, owner, { attr_id: id, ...changes })
    const save = (data: Attribute) => {
      // Has to run before the store is updated, because it reads the old name there. Afterwards
      // both names would be equal and no column would follow.
      this.followName(data)
      this.cardModelStore.updateAttribute(this.cardModelStore.get(owner.id), data)
    }
    // Finds the field only if the server holds every changed value; with an older name or
    // description the result is undefined.
    const find = async () => {
      const { attributes } = await quietly<Pick<CardModel, 'attributes'>>(this.reading(owner))
      return attributes.find((held) => holds(held, { id, ...changes, options: hasOptions(options) }))
    }
    return write({ send: request.put, lookUp: orAgain(find, request.put), save })
  }

  /** To a place in a container, among all fields that the cards of the type show there. */
  moveAttribute(
    project: Project,
    model: CardModel | null,
    field: Attribute,
    container: string | null,
    position: number,
  ): Promise<Attribute> {
    return this.place(project, model, field, container, position, false)
  }

  removeAttribute(project: Project | null, _model: CardModel | null, field: Attribute): Promise<void> {
    const owner = this.cardModelStore.getAttributeOwner(field)
    const request = this.request('delete_attribute', project, owner, { attr_id: field.id })
    const save = () => {
      this.cardModelStore.removeAttribute(this.cardModelStore.get(owner.id), field)
    }
    return write({ send: sendRemoval(request.delete), save })
  }

  /** Gives a field, with its values, to the workspace or to another card type. `model` owns it, or a base model. */
  changeOwner(
    project: Project | null,
    model: CardModel | null,
    target: Project | CardModel,
    field: Attribute,
  ): Promise<void> {
    const { cardModelStore } = this
    const isModel = 'used_by' in target
    // The field is already where it should go: in the same card type, or in the workspace when no
    // card type is given. Nothing is sent then.
    if (isModel ? target.id === model?.id : !model) return Promise.resolve()
    const readNewOwner = this.reading(isModel ? target : cardModelStore.getProjectModel(target))
    const owner = cardModelStore.getAttributeOwner(field)
    const request = this.request('change_owner', project, owner, {
      attr_id: field.id,
      target_type: isModel ? 'model' : 'project',
      target_id: target.id,
    })
    const save = (data: Attribute) => {
      // One transaction takes the field from the old owner and gives it to the new one, so that
      // both steps count as one change.
      cardModelStore.transaction(() => {
        cardModelStore.removeAttribute(cardModelStore.get(owner.id), field)
        const newOwner = isModel ? cardModelStore.get(target.id) : cardModelStore.getProjectModel(target)
        cardModelStore.addAttributes(newOwner, [data])
      })
    }
    // A field keeps its id when it changes hands, so finding the id at the new owner shows that
    // the change has arrived.
    const lookUp = async () =>
      (await quietly<Pick<CardModel, 'attributes'>>(readNewOwner)).attributes.find(
        ({ id }) => id === field.id,
      )
    return write({ send: request.post, lookUp, save })
  }

  updateAttrContainers(
    project: Project,
    model: CardModel | null,
    containers: ContainerLayout,
  ): Promise<void> {
    return this.layOut(project, model, { containers })
  }

  renameAttrContainer(
    project: Project,
    model: CardModel | null,
    oldName: string,
    newName: string,
  ): Promise<void> {
    // The old name comes first, then the new one.
    return this.layOut(project, model, { rename_container: [oldName, newName] })
  }

  /** Its fields stand in no container then. */
  removeAttrContainer(project: Project, model: CardModel | null, name: string): Promise<void> {
    return this.layOut(project, model, { remove_container: name })
  }

  private layOut(project: Project, model: CardModel | null, change: object): Promise<void> {
    const { cardModelStore } = this
    const { id } = this.ownerOf(project, model)
    const request = this.request('update_attribute_containers', project, this.ownerOf(project, model), change)
    // If an array comes back for workspace 5 and the type holds `{ 4: a }`, it ends up with `{ 4:
    // a, 5: containers }`. A base model keeps the plain array, and a record is stored as it came.
    const save = ({ containers, attributes }: Layout) => {
      const owner = cardModelStore.get(id)
      // A card type has a layout for each workspace.
      const layouts =
        Array.isArray(containers) && !owner.base_model_type
          ? { ...(owner.attribute_containers as Record<string, ContainerLayout>), [project.id]: containers }
          : containers
      cardModelStore.transaction(() => {
        cardModelStore.updateAttributes(attributes)
        cardModelStore.updateAttrContainers(owner, layouts)
      })
      // Renaming or removing a container also changes the fields that stand in it, and only then
      // do other types need a look.
      if ('containers' in change) return
      this.reloadOthers(project, owner)
      // When the first answer got lost, the second lacks the fields that have moved.
      if (!attributes.length) void cardModelStore.loader().reload(owner)
    }
    return write({ send: sendAgain(request.put), save })
  }

  /**
   * Shared by creating and moving. `isNew` says that the store does not have the field yet, so
   * that updating alone would not bring it in.
   */
  private place(
    project: Project,
    model: CardModel | null,
    field: Attribute,
    container: string | null,
    position: number,
    isNew: boolean,
  ): Promise<Attribute> {
    const { cardModelStore } = this
    const { id } = this.ownerOf(project, model)
    const values = { attr_id: field.id, position, container }
    const request = this.request('move_attribute', project, this.ownerOf(project, model), values)
    const save = (data: Attribute[]) => {
      const owner = cardModelStore.get(id)
      cardModelStore.transaction(() => {
        cardModelStore.updateAttributes(data)
        const created = data.find((moved) => moved.id === field.id)
        // If the answer leaves out the new field, it is added as the creation returned it.
        if (isNew) cardModelStore.addAttributes(owner, [created ?? field])
      })
      this.reloadOthers(project, owner)
      return cardModelStore.getAttribute(field.id) ?? field
    }
    return write({ send: sendAgain(request.post), save })
  }

  /**
   * Without a card type, the owner is the base model of the workspace.
   */
  private ownerOf(project: Project, model: CardModel | null): CardModel {
    return model ?? this.cardModelStore.getProjectModel(project)
  }

  private reading({ base_model_id = 0, base_model_type, id }: CardModel): Send {
    if (base_model_type === 'project') return this.projectsService.get_project(base_model_id).get
    if (base_model_type === 'org') return this.organizationsService.get_org(base_model_id).get
    return this.card_modelsService.get_model(id).get
  }

  /** All three kinds of owner take the same requests, each at an address of its own. */
  private request(action: Action, project: Project | null, owner: CardModel, values: object): ApiRequest {
    const { base_model_id, base_model_type, id } = owner
    // A card type has a layout for each workspace.
    const isLayout = action === 'move_attribute' || action === 'update_attribute_containers'
    // A base model is addressed by `base_model_id`, not by its own id: with id 12 for workspace 5
    // it gives `{ project_id: 5 }`. Card type 7 gives `{ model_id: 7 }`, and `project_id: 5` as
    // well when the action concerns the layout.
    const [service, address] =
      base_model_type === 'project'
        ? [this.projectsService, { project_id: base_model_id }]
        : base_model_type === 'org'
          ? [this.organizationsService, { org_id: base_model_id }]
          : [this.card_modelsService, { model_id: id, ...(isLayout && { project_id: project?.id }) }]
    return (service as unknown as Actions)[action].prepare({ ...address, ...values })
  }

  /** In the other card types of the workspace, fields may have moved along. */
  private reloadOthers(project: Project, owner: CardModel): void {
    // The count can take in base models. At 2, a card type as owner may have only its base model
    // beside it, while a base model as owner has another type that may show its fields.
    const count = this.cardModelStore.scopedByEnabled(project).count()
    if (count > 2 || (count > 1 && owner.base_model_type))
      void this.cardModelStore.loader().loadAllEnabledForProject(project)
  }

  /** The choices of a field are the groups of a type that belongs to it. */
  private loadChoices(project: Project, { group_type_id }: Attribute): void {
    // Nobody waits for this, so the field can be in use before its choices have arrived.
    if (group_type_id && !this.cardGroupTypeStore.exists(group_type_id))
      void this.cardGroupTypeStore.loader().get(project, group_type_id)
  }

  /**
   * Carries a field's name on to its group type, if that is loaded, and to table columns. The
   * event takes the new name first, as in "Visitors", "Guests", and is left out for a field that
   * the store does not know.
   */
  private followName({ id, name, type, group_type_id, options }: Attribute): void {
    const choices = type === 'group_type' ? this.cardGroupTypeStore.tryGet(group_type_id) : null
    if (choices) {
      this.cardGroupTypeStore.update(choices, {
        name,
        singular_name: name,
        plural_name: name,
        one_group_per_card: !!options?.one_group_per_card,
        auto_random_color: !!options?.auto_random_color,
      })
    }
    const oldName = this.cardModelStore.getAttribute(id)?.name
    if (oldName !== undefined && oldName !== name) appEvents.emit('tableColumnsRenamed', name, oldName)
  }
}
