/*
 * Builds the menu that shows which card types a card can have, marks the current one and lets the
 * user switch, edit or create types. `getItems` puts it together from the enabled types in the
 * store, and what the options, the user's rights or a lost connection forbid is left off the items
 * while the list itself stays. Creating a type goes on to switch the card to it, through the same
 * `switchModel` as a click on a type.
 */
import {
  combinedWatch,
  valueWatch,
  type MenuItemSpec,
  type MenuPanelOptions,
  type MenuWatch,
} from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardModel, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    modelsMenuFactory: ModelsMenuFactory
  }
}

/** All is allowed unless it is refused here, and nothing without a connection. */
export interface ModelsMenuOptions {
  canSwitchModels?: boolean
  canEditModels?: boolean
  canCreateModels?: boolean
  dataPrefetched?: boolean
}

/** The card types that a card can have. */
export class ModelsMenuFactory extends Injectable(
  'cardActions',
  'cardModelActions',
  'cardModelStore',
  'connectivity',
  'currentUser',
  'modelEditorMenuFactory',
  'orgStore',
  'projectSettingsModal',
  'projectStore',
  'rolePermissions',
  'swalService',
) {
  get(
    card: Card,
    options: ModelsMenuOptions = {},
  ): { config: () => () => MenuItemSpec[]; options: MenuPanelOptions } {
    const project = this.projectStore.getForCard(card)
    const mayManage = this.rolePermissions.isAllowedInProject(project, 'card_model', [
      'CREATE',
      'EDIT',
      'DELETE',
    ])
    return {
      config: () => () => this.getItems(card, options),
      options: {
        title: _('Card types'),
        watch: this.watch(card),
        // A failed load also ends the waiting, and the menu keeps to the types that the store has.
        fetchData: (loaded) => this.fetchData(card).then(loaded, loaded),
        dataPrefetched: options.dataPrefetched,
        settings: mayManage ? () => this.projectSettingsModal.open(project, 'models') : undefined,
      },
    }
  }

  getItems(card: Card, options: ModelsMenuOptions = {}): MenuItemSpec[] {
    const { rolePermissions } = this
    const project = this.projectStore.getForCard(card)
    // A missing option counts as allowed; only an explicit false refuses.
    const allows = (option?: boolean) => option !== false && !this.connectivity.offline
    const maySwitch =
      allows(options.canSwitchModels) &&
      rolePermissions.isAllowedInProject(project, 'card', 'SWITCH_MODEL', card.id)
    // Undefined leaves the choices without an action, so they can be read but not clicked.
    const switchTo = maySwitch ? (model: CardModel | null) => this.switchModel(card, model) : undefined

    const choice = (model: CardModel | null) => ({
      label: model ? model.name : _('None'),
      icon: model?.indicator ?? undefined,
      color: model?.card_color ?? 'transparent',
      // Both sides fall back to null, so that "None" is also selected for a card whose `model_id`
      // is undefined.
      selected: () => (card.model_id ?? null) === (model?.id ?? null),
      action: switchTo && (() => switchTo(model)),
    })
    // Base models hold the fields of a workspace or an organisation and are no choice for a card,
    // so they are filtered out.
    const models = this.cardModelStore.scopedByEnabled(project).query({ base_model_id: (id) => !id })
    const items = models
      .sortBy('name')
      .toArray()
      .map((model): MenuItemSpec => {
        const { isShared, mayEdit } = this.standingOf(model, project)
        const item = { ...choice(model), small: isShared ? _('TEAM') : undefined }
        return mayEdit && allows(options.canEditModels)
          ? { ...item, ...this.editButton(model, project) }
          : item
      })

    if (
      allows(options.canCreateModels) &&
      rolePermissions.isAllowedInProject(project, 'card_model', 'CREATE')
    )
      items.push('--', this.creationItem(project, switchTo))
    // "None" is put in front after sorting, so it stays first whatever the types are called.
    return [choice(null), ...items]
  }

  watch(card: Card): MenuWatch {
    // The connection is no part of a store, so its value is watched separately; otherwise the
    // actions would not come and go with it.
    return combinedWatch(
      this.cardModelStore,
      this.projectStore.tryGetForCard(card),
      valueWatch(() => this.connectivity.offline),
    )
  }

  fetchData(card: Card): Promise<unknown> {
    if (this.connectivity.offline) return Promise.resolve()
    return this.cardModelStore.loader().loadAllEnabledForProject({ id: card.project_id })
  }

  /**
   * For a type of one workspace the roles decide on editing. For a shared one the user has to
   * belong to its owner and also manage the owner of this workspace.
   */
  private standingOf(model: CardModel, project: Project): { isShared: boolean; mayEdit: boolean } {
    if (model.is_project_specific) {
      const mayEdit = this.rolePermissions.isAllowedInProject(project, 'card_model', 'EDIT', model.id)
      return { isShared: false, mayEdit }
    }
    // An organisation comes without the user's rights here.
    const { owner } = model
    // A user as owner is passed on directly, while an organisation is looked up in the store by
    // its id.
    const isShared = this.currentUser.isMemberOf(
      owner?.type === 'user' ? owner : this.orgStore.tryGet(owner?.id),
    )
    // A member who is not a manager sees "TEAM" on the type but gets no edit button.
    return { isShared, mayEdit: isShared && this.currentUser.isManagerOf(project.owner) }
  }

  private editButton(model: CardModel, project: Project) {
    const { config, options } = this.modelEditorMenuFactory.get(model, project)
    const button = {
      icon: 'pencil',
      classes: 'model-menu-edit-button',
      tooltip: _('Edit {model} card type', { model: model.name }),
      action: 'openSubmenu',
    } as const
    return { buttons: [button], submenu: config, options }
  }

  private creationItem(project: Project, switchTo?: (model: CardModel) => void): MenuItemSpec {
    // If switching is not allowed, `switchTo` is undefined and `then` passes the result through:
    // the type is created and the card keeps its own.
    const submit = (name: string) => this.cardModelActions.createInProject({ name }, project).then(switchTo)
    return { input: true, placeholder: _('Create new type'), resetOnSubmit: true, submit }
  }

  private switchModel(card: Card, model: CardModel | null): void {
    const send = () => this.cardActions.switchModel(card, model)
    // `getCardModel` would answer with the workspace's base model for a card without a type. The
    // check for null comes first so that its fields don't raise the question.
    const current = card.model_id == null ? null : this.cardModelStore.getCardModel(card)
    if (!current?.attributes.length) return send()
    const question = {
      title: _('Changing the type can delete fields'),
      text: _(
        'If the new type does not have the same fields as the current one, the current value of the missing fields will be lost.',
      ),
    }
    // `send` is only handed over here, so the card is switched when the user agrees and not
    // before.
    void this.swalService.confirm(question, send)
  }
}
