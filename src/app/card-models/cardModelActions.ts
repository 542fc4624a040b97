import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { write, type Write } from '@/app/common/records/write'
import { sideBySide } from '@/app/common/sideBySide'
import type { CardModel, Org, Project } from '@/services/records'
import { FieldActions } from './fieldActions'

declare module '@/app/registry' {
  interface Services {
    cardModelActions: CardModelActions
  }
}

type ProjectRef = Pick<Project, 'id'>

/** What people set in a card type. */
export type ModelSettings = Pick<CardModel, 'name'> &
  Partial<
    Pick<CardModel, 'attributes' | 'extends_id' | 'children_default_model_id' | 'indicator' | 'card_color'>
  >

export interface CardModelActions extends ReturnType<typeof makeCardModelActions> {}

export const makeCardModelActions = () => sideBySide(new ModelActions(), new FieldActions())

/** Writes card types. Nothing changes here before the server has answered. */
class ModelActions extends Injectable(
  'card_modelsService',
  'cardModelStore',
  'cardStore',
  'project_modelsService',
  'swalService',
) {
  createInProject(model: ModelSettings, { id }: ProjectRef): Promise<CardModel> {
    return this.create({ ...settingsOf(model), project_id: id })
  }

  createInOrg(model: ModelSettings, { id }: Pick<Org, 'id'>): Promise<CardModel> {
    return this.create({ ...settingsOf(model), org_id: id })
  }

  /** Saves all settings and the whole list of fields: those that it lacks are deleted, with their values. */
  update(model: ModelSettings & Pick<CardModel, 'id'>): Promise<CardModel> {
    return this.change(model, { ...settingsOf(model), extends_from_id: model.extends_id || null })
  }

  /** Saves some settings and leaves the others, and the fields, as they are. */
  change(
    { id }: Pick<CardModel, 'id'>,
    changes: Partial<Omit<ModelSettings, 'extends_id'>> & { extends_from_id?: CardModel['extends_id'] },
  ): Promise<CardModel> {
    return this.store({
      send: this.card_modelsService.update_model.prepare({ ...changes, model_id: id }).put,
    })
  }

  delete({ id }: Pick<CardModel, 'id'>): Promise<void> {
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
    return write({ send: this.card_modelsService.delete_model(id).delete, save, alert })
  }

  /** Offers a type of one workspace to all workspaces of its team, after asking. */
  async share({ id }: Pick<CardModel, 'id'>): Promise<CardModel> {
    await this.swalService.confirm({
      title: _('Are you sure?'),
      text: _('This type will be available for all workspaces in your team.'),
      confirmButtonText: _('Yes, share it'),
    })
    const alert = this.swalService.makeAutoHttpErrorHandler([412, 403])
    return this.store({ send: this.card_modelsService.share_model(id).put, alert })
  }

  makePrivate({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<CardModel> {
    const request = this.card_modelsService.make_model_private.prepare({
      model_id: id,
      project_id: project.id,
    })
    const alert = this.swalService.makeAutoHttpErrorHandler([412, 403])
    return this.store({ send: request.put, alert })
  }

  enableForProject({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<CardModel> {
    const request = this.project_modelsService.enable_model.prepare({ project_id: project.id, model_id: id })
    return this.store({ send: request.put })
  }

  /** A type of this workspace alone is deleted, a shared one stays for the others. The cards lose their type. */
  disableOrDelete({ id }: Pick<CardModel, 'id'>, project: ProjectRef): Promise<void> {
    const values = { project_id: project.id, model_id: id }
    const request = this.project_modelsService.disable_or_delete_model.prepare(values)
    const save = (isDeleted: boolean) => {
      const { cardModelStore, cardStore } = this
      const held = cardModelStore.tryGet(id)
      if (held && isDeleted) cardModelStore.remove(held)
      else if (held)
        cardModelStore.update(held, { used_by: (usedBy) => usedBy.filter((userId) => userId !== project.id) })
      const cards = cardStore.scopedByProject(project).query({ model_id: id }).toArray()
      cardStore.updateMany(cards, { model_id: null })
    }
    return write({ send: request.delete, save })
  }

  private store(steps: Write<CardModel>): Promise<CardModel> {
    return write<CardModel>({ ...steps, save: (answer) => this.cardModelStore.upsert(answer) })
  }

  private create(values: object): Promise<CardModel> {
    return this.store({ send: this.card_modelsService.create_model.prepare(values).post })
  }
}

const settingsOf = (model: ModelSettings) => ({
  name: model.name,
  attributes: model.attributes ?? [],
  children_default_model_id: model.children_default_model_id || null,
  indicator: model.indicator || null,
  card_color: model.card_color || null,
})
