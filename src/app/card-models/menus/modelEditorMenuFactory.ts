/*
 * Builds the menu for editing one card type, with a tab for its look and one for advanced
 * settings. The items are made by functions, so they show the values that the type has when they
 * are called. Every edit ends in `change`, which hands the type and the changed property to the
 * card model actions.
 */
import {
  combinedWatch,
  type MenuItemSpec,
  type MenuPanelOptions,
  type MenuTabSpec,
  type MenuWatch,
} from '@/app/common/menu'
import { colorItems, iconItems } from '@/app/common/menu/lookItems'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { CardModel, Id, Project } from '@/services/records'
import type { CardModelActions } from '../cardModelActions'
import { modelHelp } from '../modelTexts'

declare module '@/app/registry' {
  interface Services {
    modelEditorMenuFactory: ModelEditorMenuFactory
  }
}

/**
 * Card types fit this shape as well, so they can share a list with the two fixed choices. A null
 * id means no default type.
 */
interface TypeChoice {
  id: Id | null
  name: string
}

/** The settings of one card type. Each edit sends its own property only, so the fields stay as they are. */
export class ModelEditorMenuFactory extends Injectable('cardModelActions', 'cardModelStore') {
  get(
    model: CardModel,
    project: Project,
  ): { config: () => () => MenuTabSpec[]; options: MenuPanelOptions & { withTabs: true } } {
    return {
      config: () => () => this.getTabs(model, project),
      options: {
        withTabs: true,
        // A function, so that the title shows the new name after the type has been renamed.
        title: () => _('Edit {model} card type', { model: model.name }),
        watch: this.watch(model),
      },
    }
  }

  getTabs(model: CardModel, project: Project): MenuTabSpec[] {
    return [
      { title: _('Appearance'), icon: 'paint-brush', items: () => this.appearanceItems(model) },
      {
        title: _('Advanced'),
        icon: 'cogs',
        items: () => [...this.subCardItems(model, project), ...this.extendItems(model)],
        // The menu hears of a failed load in the same way as of a finished one, and then offers
        // the types that the store already has.
        fetchData: (loaded) =>
          this.cardModelStore.loader().loadAllForProjectOwner(project).then(loaded, loaded),
        watch: combinedWatch(this.cardModelStore),
      },
    ]
  }

  watch(model: CardModel): MenuWatch {
    return combinedWatch(model)
  }

  private appearanceItems(model: CardModel): MenuItemSpec[] {
    // The computed key makes each change hold exactly one property, `indicator` or `card_color`.
    const lookOf = (name: 'indicator' | 'card_color', help: string) => ({
      get: () => model[name],
      save: (value: string | null) => this.change(model, { [name]: value }),
      watch: this.watch(model),
      help,
    })
    return [
      { subheader: _('Name') },
      {
        input: true,
        label: _('Name'),
        defaultValue: model.name,
        submitOnBlur: true,
        keptAs: `model-${model.id}`,
        submit: (name: string) => this.change(model, { name }),
      },
      ...iconItems(lookOf('indicator', _('This icon will be displayed on card tiles.')), model.card_color),
      ...colorItems(lookOf('card_color', modelHelp.color())),
    ]
  }

  private subCardItems(model: CardModel, project: Project): MenuItemSpec[] {
    // A shared type is also used where the types of this workspace alone are unknown.
    const fits = (other: CardModel) =>
      other !== model &&
      !!other.name &&
      !other.base_model_id &&
      (!!model.is_project_specific || !other.is_project_specific)
    // The type itself is offered as "This one", which is why `fits` leaves it out of the list
    // below; otherwise it would appear twice.
    const choices: TypeChoice[] = [
      { id: null, name: _('None') },
      { id: model.id, name: _('This one') },
      ...this.cardModelStore.scopedByEnabled(project).query().filter(fits).sortBy('id'),
    ]
    // A type without a default may have undefined here, which is not equal to the null of "None".
    // Without the fallback no choice would be selected.
    const isChosen = ({ id }: TypeChoice) => id === (model.children_default_model_id ?? null)
    const label = _('Default type for sub-cards')
    return [
      { subheader: label, help: modelHelp.subCards() },
      {
        selectbox: true,
        label,
        selectOptions: choices,
        optionsLabelProperty: 'name',
        defaultValue: choices.find(isChosen),
        // Picking what is already chosen sends nothing.
        select: (choice: TypeChoice) =>
          isChosen(choice) || this.change(model, { children_default_model_id: choice.id }),
      },
    ]
  }

  private extendItems(model: CardModel): MenuItemSpec[] {
    // The parent is read from `extends_id`, but the change below clears it as `extends_from_id`.
    if (!model.extends_id) return []
    return [
      {
        subheader: _('Extends from'),
        help: _('When a type extends from another one, it inherits all the fields of the parent.'),
      },
      { desc: modelHelp.extends() },
      { label: _('Remove extend'), action: () => this.change(model, { extends_from_id: null }) },
    ]
  }

  private change(model: CardModel, changes: Parameters<CardModelActions['change']>[1]): Promise<unknown> {
    return this.cardModelActions.change(model, changes)
  }
}
