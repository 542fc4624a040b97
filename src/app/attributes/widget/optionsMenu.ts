/*
 * Builds the menu for a field's definition, and the label that tells how widely the field applies.
 * The upper entries act on the definition through modals and the field's group. The lower ones
 * depend on the origin: an integration or a team gets an explanation, while other fields of card
 * types can be moved between the workspace and a single type. Fields held in any other kind of
 * group get no lower part.
 */
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Attribute, CardModel, Project } from '@/services/records'
import type { FieldPlace, FieldProps } from '../fieldComponents'
import { canManageRolePerms, isProjectScoped, isTeamScoped } from './fieldRights'

/** Says whose field it is. */
export function getOptionsMenuLabel(field: Attribute): string {
  // The order decides: a field from an integration is labelled as such whatever its scope.
  if (field.is_from_integration) return _('From integration')
  if (isProjectScoped(field)) return _('All cards')
  if (isTeamScoped(field)) return _('All cards in team')
  return field.model_name ?? _('Options')
}

/** What can be done with the definition of a field. */
export function optionsMenu(props: FieldProps): MenuSpec {
  return {
    // The items are built when the inner function runs, not when the menu is described, so they
    // follow the definition as it is then.
    config: () => () => [...definitionItems(props), ...originItems(props)],
    options: { watch: combinedWatch(services.cardModelStore) },
  }
}

function definitionItems(props: FieldProps): MenuItemSpec[] {
  const { project, attributeGroup, attribute, editable } = props
  const { attributeOptionsModal, attributeRolesModal, attributeTypes, attributeTypesUtils } = services
  // An unregistered type appears under its raw name.
  const type = attributeTypes.get(attribute.type)?.title ?? attribute.type
  return [
    { subheader: _('{type} field', { type }) },
    {
      label: _('Options'),
      icon: 'cog',
      enabled: () => attributeGroup.canUpdate(attribute),
      action: () => void attributeOptionsModal.open(project, attributeGroup, attribute),
    },
    {
      label: _('Permissions'),
      icon: 'bi-key-fill',
      // `canManageRolePerms` requires a project with an owner, which is why the action below can
      // rely on `project`.
      enabled: () => !!editable && canManageRolePerms(props),
      action: () => void attributeRolesModal.open(project!, attributeGroup, attribute),
    },
    {
      label: _('Delete this field'),
      icon: 'trash',
      // Fields of an integration or a team reach beyond this place and cannot be deleted from
      // here.
      enabled: () => !attribute.is_from_integration && !isTeamScoped(attribute),
      action: () => attributeTypesUtils.confirmAttrDeletion(() => attributeGroup.remove(attribute)),
    },
  ]
}

function originItems({ project, attributeGroup, attribute }: FieldPlace): MenuItemSpec[] {
  if (attribute.is_from_integration) return ['--', { desc: _('This field is added via an integration') }]
  // Only fields of card types have an owner that could be changed, and the choices come from the
  // project.
  if (!(attributeGroup instanceof ModelAttributeGroup) || !project) return []
  if (!isTeamScoped(attribute)) return ownerItems(project, attributeGroup, attribute)
  return [
    '--',
    { desc: _('This field is available for all cards in the team'), classes: 'field-menu-warning' },
    { desc: _('Team fields can be disabled from workspace settings') },
    {
      label: _('Open workspace settings'),
      icon: 'sliders',
      action: () => void services.projectSettingsModal.open(project, 'models'),
    },
  ]
}

/** Other cards no longer show it, nor what they hold in it. */
function limitTo(model: CardModel, field: Attribute, fields: ModelAttributeGroup): void {
  // Choosing the current type again loses nothing, so no question is asked.
  if (field.model_id === model.id) return
  const text = _('All cards that are not of the type “{type}” will lose “{field}” and its values.', {
    type: model.name,
    field: field.name,
  })
  // The owner changes only in the callback, after the user has agreed to the loss.
  void services.swalService.confirmDelete(_('Are you sure?'), text, _('Confirm'), () =>
    fields.changeOwner(field, model),
  )
}

function ownerItems(project: Project, fields: ModelAttributeGroup, field: Attribute): MenuItemSpec[] {
  const models = services.cardModelStore.scopedByEnabled(project).query().toArray()
  return [
    '--',
    { desc: _('The field is available for:') },
    {
      label: _('All cards from the workspace'),
      selected: () => isProjectScoped(field),
      // Widening to the whole workspace takes the field from no card, so it happens without the
      // question that `limitTo` asks.
      action: () => fields.changeOwner(field, project),
    },
    ...models
      .filter(({ base_model_type }) => !base_model_type)
      .map((model) => ({
        label: model.name,
        icon: model.indicator || undefined,
        color: model.card_color || 'transparent',
        selected: () => field.model_id === model.id,
        action: () => limitTo(model, field, fields),
      })),
  ]
}
