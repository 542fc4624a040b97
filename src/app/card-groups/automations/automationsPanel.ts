/*
 * Builds the panel that lists the automations of a group, lets people add, edit and remove them,
 * and sets the default card type. Its rows come from cardGroupActionStore and are built anew on
 * each call of the submenu function, while the watches tell the menu when to do so. The factories
 * per action type supply the editors and the entries for adding. Writes go through
 * cardGroupActions and changeGroup, and the rows follow once the stores change.
 */
import { shallowRef } from 'vue'
import { missingChoices } from '@/app/attributes/editor/missingChoices'
import { combinedWatch, valueWatch, type MenuItemSpec, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardGroupAction, CardModel, Id } from '@/services/records'
import { changeGroup } from '../menus/groupLook'
import type { AutomationEditor, AutomationPlace } from './actionMenuItemFactory'
import { automationTitle } from './automationTitle'

/** What happens to the cards that come into a group, for those who may edit that group. */
export function automationsPanel(place: AutomationPlace): AutomationEditor {
  const { cardActionTypeStore, cardGroupActionStore, cardModelStore } = services
  const { group, project } = place
  const hasFailed = shallowRef(false)
  // A later success clears the flag, so the notice disappears again. The function is also handed
  // to missingChoices along with the notice.
  const load = () =>
    void cardGroupActionStore
      .loader()
      .loadAll(group, project.top_level_card)
      .then(
        () => (hasFailed.value = false),
        () => (hasFailed.value = true),
      )
  // Of a colleague's automations we only hear that the group has changed, and only while this panel shows.
  const reload: MenuWatch = (_changed, screen) => {
    // Starting this watch loads the list once. After that, a change of the group calls load
    // instead of the menu's own callback; the redraw comes from the other watches, on the stores
    // and on hasFailed.
    load()
    return combinedWatch(group)(load, screen)
  }
  return {
    submenu: () => () => items(place, hasFailed.value ? missingChoices(null, load) : []),
    options: {
      fetchData: () => void cardActionTypeStore.loader().loadAll(),
      watch: combinedWatch(
        group,
        cardActionTypeStore,
        cardGroupActionStore,
        cardModelStore,
        reload,
        valueWatch(() => hasFailed.value),
      ),
    },
  }
}

/** `notice` tells that some may be missing. */
function items(place: AutomationPlace, notice: MenuItemSpec[]): MenuItemSpec[] {
  const { cardActionTypesMenuFactory, cardActionTypeStore, cardGroupActionStore } = services
  // Sorting by id keeps the rows in a fixed order, whichever way the automations came into the
  // store.
  const automations = cardGroupActionStore.scopedByGroup(place.group).query().sortBy('id').toArray()
  const rows = automations.map((automation) => automationItem(automation, place))
  return [
    {
      desc: _('Add actions that will trigger automatically when cards are dropped or created in this group.'),
      big: true,
    },
    ...(rows.length || notice.length ? ['--' as const, ...notice, ...rows, '--' as const] : []),
    {
      label: _('Add automated action'),
      icon: 'plus',
      submenu: () => () => cardActionTypesMenuFactory.getItems(place),
      options: { resetLevel: 'parent', watch: combinedWatch(cardActionTypeStore) },
    },
    '--',
    ...defaultTypeItems(place),
  ]
}

function automationItem(automation: CardGroupAction, place: AutomationPlace): MenuItemSpec {
  const { cardActionTypesMenuItemsFactory, cardActionTypeStore, cardGroupActions } = services
  const type = cardActionTypeStore.tryGet(automation.action)
  // Without a known type, or when its factory has no editor (as for 'append_to_group'), the row
  // gets no submenu and keeps just its remove button.
  const editor =
    type && cardActionTypesMenuItemsFactory.get(type.name).getEditorMenuItem(automation, place, type)
  return {
    // One of a type that is not known can still be told from the others, and removed.
    label: (type && automationTitle(_(type.formatted_title), automation.options)) || automation.action,
    buttons: [
      {
        icon: 'trash',
        tooltip: _('Remove'),
        action: () => cardGroupActions.removeAction(place.group, automation),
        noCloseAfterAction: true,
      },
    ],
    submenu: editor?.submenu,
    options: { ...editor?.options, resetLevel: 'parent' },
  }
}

function defaultTypeItems({ group, project }: AutomationPlace): MenuItemSpec[] {
  const { cardGroupTypeStore, cardModelStore } = services
  // The groups of a shared context are also used where the types of this workspace alone are unknown.
  const isShared = !cardGroupTypeStore.tryGet(group.type_id)?.is_project_specific
  // Models with a base_model_type are left out in any case. A model with is_project_specific is
  // dropped when isShared is true, which is also so when the group's type is not in the store.
  const fits = (model: CardModel) => !model.base_model_type && !(isShared && model.is_project_specific)
  // The null entry must stay first: it matches a group whose default is null, and choices[0] is
  // also shown when the group's default is not among the models that fit.
  const choices: { id: Id | null; name: string }[] = [
    { id: null, name: `--${_('Inherit')}--` },
    ...cardModelStore.scopedByEnabled(project).query().filter(fits),
  ]
  const label = _('Apply a type to cards created in this group')
  return [
    { subheader: label },
    {
      selectbox: true,
      label,
      selectOptions: choices,
      optionsLabelProperty: 'name',
      defaultValue: choices.find(({ id }) => id === group.default_card_model_id) ?? choices[0],
      select: ({ id }: (typeof choices)[number]) => changeGroup(group, { default_card_model_id: id }),
    },
  ]
}
