import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { Card, CardModel, Id, Project } from '@/services/records'
import { Matchers, Store } from '@/store'
import type { CardModelStoreLoader } from './cardModelStoreLoader'
import { cardModelTheme, cardModelThemeName } from './cardModelTheme'

/** Where a field comes from, as people know it. */
function ownerName({ base_model_type, name }: CardModel): string {
  if (base_model_type === 'org') return _('Team')
  return base_model_type === 'project' ? _('Workspace') : name
}

/**
 * Card types, and base models for the fields that all cards of a workspace or an organisation share. The ids of these
 * are "project" or "org" and the owner's id.
 */
export class ModelRecords extends withServices(
  Store<CardModel, CardModelStoreLoader>,
  'attributeTypes',
  'projectStore',
  'stylesheetService',
) {
  override typeName = 'cardModel'

  /** Tells each field whose it is, and makes the theme of the type's colour. */
  override format(model: CardModel): CardModel {
    model.attributes ??= []
    model.attribute_containers ??= []
    for (const field of model.attributes) {
      field.model_id = model.id
      field.model_is_base = !!model.base_model_id
      field.model_name = ownerName(model)
    }
    const { card_color } = model
    model.style_class_name = card_color
      ? this.stylesheetService.createTheme(cardModelThemeName(card_color), card_color, cardModelTheme)
      : null
    return model
  }

  /** Saved copies come without the themes, which are part of the page. */
  override async whenRestored(): Promise<void> {
    await super.whenRestored()
    for (const model of this.data.all()) this.format(model)
  }

  scopedByEnabled(project: Project, excludeOrgBaseModel = false): this {
    const withOrg = project.use_org_attributes && !excludeOrgBaseModel
    return this.scoped({
      used_by: Matchers.contains(project.id),
      base_model_type: (type) => type !== 'org' || withOrg,
    })
  }

  scopedByOrg(org: { id: number }): this {
    return this.scoped({ owner: Matchers.objMatch({ id: org.id }) })
  }

  /** The types of the cards, with the base models of their workspaces. Cards may be here without their types. */
  scopedByCards(cards: readonly Card[]): this {
    const projects = new Set(cards.map((card) => this.projectStore.tryGetForCard(card)))
    const baseModels = [...projects].flatMap((project) => this.getBaseModels(project))
    return this.scoped({
      id: Matchers.any([...cards.map(({ model_id }) => model_id), ...baseModels.map(({ id }) => id)]),
    })
  }

  getForCard({ model_id, project_id }: Card): CardModel {
    return this.get(model_id ?? `project${project_id}`)
  }

  getOrgModel(org: { id: number }): CardModel {
    return this.get(`org${org.id}`)
  }

  getProjectModel(project: { id: number }): CardModel {
    return this.get(`project${project.id}`)
  }

  /** Those that are there, the widest first. */
  getBaseModels(project?: Project | null): CardModel[] {
    if (!project) return []
    const orgModel = project.use_org_attributes ? this.find(`org${project.owner.id}`) : null
    return [orgModel, this.find(`project${project.id}`)].filter((model) => model !== null)
  }

  /** A type and those that it extends, the most distant first. One that is missing ends the chain. */
  getIdChain(model: CardModel): Id[] {
    const ids = [model.id]
    for (let id = model.extends_id; id != null && !ids.includes(id); id = this.find(id)?.extends_id) {
      ids.unshift(id)
    }
    return ids
  }

  /** The types that extend this one, also by way of others. */
  getHeirs({ id }: CardModel): CardModel[] {
    return this.query((other) => other.id !== id && this.getIdChain(other).includes(id)).toArray()
  }

  getModelChain(model: CardModel): CardModel[] {
    return this.getIdChain(model).flatMap((id) => this.find(id) ?? [])
  }

  /** The type's own value or, where it has none, that of the nearest type that it extends. */
  getExtendedModelProp<Property extends keyof CardModel>(
    model: CardModel | null | undefined,
    property: Property,
  ): NonNullable<CardModel[Property]> | null {
    if (!model) return null
    return this.getModelChain(model).findLast((extended) => extended[property])?.[property] ?? null
  }

  /** Asked for every tile, so without the cost of a caught error. */
  protected find(id: Id | null | undefined): CardModel | null {
    return id != null && this.exists(id) ? this.get(id) : null
  }
}
