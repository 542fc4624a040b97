/*
 * Opens the dialogs for a field's options and for the roles that can edit it. The first shows a
 * component of its own, while the second passes a configuration to the shared
 * `roleObjExceptionsModal`.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Attribute, Project } from '@/services/records'
import type { AttributeGroup } from '../AttributeGroup'

declare module '@/app/registry' {
  interface Services {
    attributeOptionsModal: typeof attributeOptionsModal
    attributeRolesModal: typeof attributeRolesModal
  }
}

/**
 * The dynamic import keeps the component out of what loads together with this module.
 */
const AttributeOptionsModal = lazy(() => import('./AttributeOptionsModal.vue'))

/** Edits a copy of the field, which only "Save" hands to the set. */
export const attributeOptionsModal = {
  open: (project: Project | null | undefined, attributeGroup: AttributeGroup, attribute: Attribute) =>
    openModal(
      AttributeOptionsModal,
      { project, attributeGroup, attribute },
      { windowClass: 'attribute-options-modal' },
    ),
}

/**
 * The whole set goes in as `objects`, with the given field only as the focus, so the dialog is not
 * limited to that field.
 */
export const attributeRolesModal = {
  open: (project: Project, fields: AttributeGroup, field: Attribute) =>
    services.roleObjExceptionsModal.open({
      title: _('Edit which roles can edit fields'),
      project,
      objectType: 'attribute',
      objects: fields,
      focusObject: field,
      actions: [{ label: _('Edit'), map: [{ object_type: 'attribute', actions: ['EDIT'] }] }],
    }),
}
