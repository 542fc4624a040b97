import { withServices } from '@/app/registry'
import type { Attribute, Card, CardModel, Id, Project } from '@/services/records'
import { StoreLoader } from '@/store'
import type { CardModelStore } from './cardModelStore'

/** For each type that has arrived and waits for the one that it extends, the id of that one. */
const waiting = new Map<Id, Id>()

/** Whether the type would wait for itself: nothing keeps types from extending each other in a circle. */
function closesCircle(id: Id, extended: Id): boolean {
  let next: Id | undefined = extended
  while (next !== undefined && next !== id) next = waiting.get(next)
  return next === id
}

/** Brings card types from the server, each after the one that it extends. */
export class CardModelStoreLoader extends withServices(
  StoreLoader<CardModelStore>,
  'card_modelsService',
  'organizationsService',
  'orgStore',
  'project_modelsService',
  'projectStore',
  'userService',
) {
  get = this._getter((access, id: Id) => access(id, this.card_modelsService.get_model, { model_id: id }))

  /** Answers nothing for a card without a type. */
  getForCard({ model_id }: Partial<Pick<Card, 'model_id'>>): Promise<CardModel | undefined> {
    return model_id == null ? Promise.resolve(undefined) : this.get(model_id)
  }

  /** A field as it is now, with all others of its owner. */
  async loadField(field: Attribute): Promise<Attribute> {
    const held = this.store.getAttribute(field.id) ?? field
    const { attributes } = await this.reload(this.store.getAttributeOwner(held))
    return attributes?.find(({ id }) => id === field.id) ?? held
  }

  /** A base model comes with its workspace or organisation. */
  reload({ id, base_model_id = 0, base_model_type }: CardModel): Promise<{ attributes?: Attribute[] }> {
    if (base_model_type === 'project') return this.projectStore.loader().get.load(base_model_id)
    if (base_model_type === 'org') return this.orgStore.loader().get.load(base_model_id)
    return this.get.load(id)
  }

  loadAllEnabledForProject(project: { id: number }) {
    const params = { project_id: project.id }
    return this._loadMany(this.project_modelsService.list_enabled_models, params)
  }

  loadAllForProjectOwner({ owner }: Pick<Project, 'owner'>) {
    return owner.type === 'org' ? this.loadAllForOrg(owner) : this.loadAllForUser()
  }

  loadAllForOrg(org: { id: number; slug?: string }) {
    const params = { org_id: org.slug ?? org.id }
    return this._loadMany(this.organizationsService.list_models, params)
  }

  loadAllForUser() {
    return this._loadMany(this.userService.list_models, {})
  }

  override async _processLoadResponse(model: CardModel): Promise<CardModel> {
    await this.loadExtended([model])
    return super._processLoadResponse(model)
  }

  override async _processLoadManyResponse(models: CardModel[]): Promise<CardModel[]> {
    await this.loadExtended(models)
    return super._processLoadManyResponse(models)
  }

  /** A list may hold the extended types itself. What cannot be had is done without. */
  private async loadExtended(models: readonly CardModel[]): Promise<void> {
    const listed = new Set<Id>(models.map(({ id }) => id))
    const load = async ({ id, extends_id }: CardModel) => {
      if (extends_id == null || closesCircle(id, extends_id)) return
      waiting.set(id, extends_id)
      if (!listed.has(extends_id)) await this.get(extends_id)
    }
    await Promise.allSettled(models.map(load))
    for (const id of listed) waiting.delete(id)
  }
}
