import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { OnRefused } from '@/app/common/records/writeRecord'
import type { CardModel, Org, Project } from '@/services/records'
import { FieldActions } from './fieldActions'

declare module '@/app/registry' {
  interface Services {
    cardModelActions: CardModelActions
  }
}

type Done<Result = void> = (result: Result) => void
type ProjectRef = Pick<Project, 'id'>

/** What people set in a card type. */
export type ModelSettings = Pick<CardModel, 'name'> &
  Partial<
    Pick<CardModel, 'attributes' | 'extends_id' | 'children_default_model_id' | 'indicator' | 'card_color'>
  >

/** Writes card types. Nothing changes here before the server has answered. */
export class CardModelActions extends withServices(FieldActions, 'cardStore', 'project_modelsService') {
  createInProject(
    model: ModelSettings,
    { id }: ProjectRef,
    done?: Done<CardModel>,
    failed?: OnRefused,
  ): void {
    this.create({ ...settingsOf(model), project_id: id }, done, failed)
  }

  createInOrg(
    model: ModelSettings,
    { id }: Pick<Org, 'id'>,
    done?: Done<CardModel>,
    failed?: OnRefused,
  ): void {
    this.create({ ...settingsOf(model), org_id: id }, done, failed)
  }

  /** Saves all settings and the whole list of fields: those that it lacks are deleted, with their values. */
  update(model: ModelSettings & Pick<CardModel, 'id'>, done?: Done<CardModel>, failed?: OnRefused): void {
    this.change(model, settingsOf(model), done, failed)
  }

  /** Saves some settings and leaves the others, and the fields, as they are. */
  change(
    { id }: Pick<CardModel, 'id'>,
    changes: Partial<CardModel>,
    done?: Done<CardModel>,
    failed?: OnRefused,
  ): void {
    const request = this.card_modelsService.update_model.prepare({ ...changes, model_id: id })
    void request.put<CardModel>().then(({ data }) => this.store(data, done), failed)
  }

  delete({ id }: Pick<CardModel, 'id'>, done?: () => void, failed?: OnRefused): void {
    const report = this.swalService.makeHttpErrorHandler(({ status, data }) => {
      if (status === 412)
        void this.swalService.error(
          _('This type is being used. You cannot delete it.'),
          _('This type cannot be deleted'),
        )
      else if (data.error && [400, 403].includes(status)) void this.swalService.error(_(data.error))
      else return false
      return true
    }, failed)
    this.card_modelsService.delete_model(id).delete(() => {
      if (this.cardModelStore.exists(id)) this.cardModelStore.removeById(id)
      done?.()
    }, report)
  }

  /** Offers a type of one workspace to all workspaces of its team, after asking. */
  share({ id }: Pick<CardModel, 'id'>, done?: Done<CardModel>, failed?: OnRefused): void {
    const question = {
      title: _('Are you sure?'),
      text: _('This type will be available for all workspaces in your team.'),
      confirmButtonText: _('Yes, share it'),
    }
    void this.swalService.confirm(question, () => {
      this.card_modelsService
        .share_model(id)
        .put<CardModel>(
          (answer) => this.store(answer, done),
          this.swalService.makeAutoHttpErrorHandler([412, 403], failed),
        )
    })
  }

  makePrivate(
    { id }: Pick<CardModel, 'id'>,
    project: ProjectRef,
    done?: Done<CardModel>,
    failed?: OnRefused,
  ): void {
    this.card_modelsService.make_model_private
      .prepare({ model_id: id, project_id: project.id })
      .put<CardModel>(
        (answer) => this.store(answer, done),
        this.swalService.makeAutoHttpErrorHandler([412, 403], failed),
      )
  }

  enableForProject(
    { id }: Pick<CardModel, 'id'>,
    project: ProjectRef,
    done?: Done<CardModel>,
    failed?: OnRefused,
  ): void {
    const request = this.project_modelsService.enable_model.prepare({ project_id: project.id, model_id: id })
    void request.put<CardModel>().then(({ data }) => this.store(data, done), failed)
  }

  /** A type of this workspace alone is deleted, a shared one stays for the others. The cards lose their type. */
  disableOrDelete(
    { id }: Pick<CardModel, 'id'>,
    project: ProjectRef,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    const values = { project_id: project.id, model_id: id }
    const request = this.project_modelsService.disable_or_delete_model.prepare(values)
    void request.delete<boolean>().then(({ data: isDeleted }) => {
      const { cardModelStore, cardStore } = this
      const held = cardModelStore.tryGet(id)
      if (held && isDeleted) cardModelStore.remove(held)
      else if (held)
        cardModelStore.update(held, { used_by: (usedBy) => usedBy.filter((userId) => userId !== project.id) })
      const cards = cardStore.scopedByProject(project).query({ model_id: id }).toArray()
      cardStore.updateMany(cards, { model_id: null })
      done?.()
    }, failed)
  }

  private store(answer: CardModel, done?: Done<CardModel>): void {
    const model = this.cardModelStore.upsert(answer)
    done?.(model)
  }

  private create(values: object, done?: Done<CardModel>, failed?: OnRefused): void {
    void this.card_modelsService.create_model
      .prepare(values)
      .post<CardModel>()
      .then(({ data }) => this.store(data, done), failed)
  }
}

const settingsOf = (model: ModelSettings) => ({
  name: model.name,
  attributes: model.attributes ?? [],
  extends_from_id: model.extends_id || null,
  children_default_model_id: model.children_default_model_id || null,
  indicator: model.indicator || null,
  card_color: model.card_color || null,
})
