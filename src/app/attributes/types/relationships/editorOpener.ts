/*
 * Opens the editor for linked cards in one of three ways. A field with a search gets a dropdown at
 * the target, or a small modal when there is no target. A field without a search gets the browsing
 * modal, even if there is a target.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import { services } from '@/app/registry'
import type { AttributeTypeDescriptor } from '../../descriptor'
import AttributeEditor from '../../editor/AttributeEditor.vue'

const BrowseModal = lazy(() => import('./RelationshipBrowseModal.vue'))
const SearchModal = lazy(() => import('./RelationshipSearchModal.vue'))

/** A field with a query offers what that finds; any other lets the user browse all workspaces. */
export const editorOpener: AttributeTypeDescriptor['editorOpener'] = (
  editing,
  { target, screen, dropConfig },
) => {
  const { project, attributeGroup, attribute, obj, onDone } = editing
  const props = { project, attributeGroup, attribute, obj }
  const hasSearch = !!attribute.options?.search
  if (hasSearch && target) {
    services.attributeDropdown.open(target, screen, { content: AttributeEditor, props, dropConfig, onDone })
    return
  }
  const dialog = hasSearch
    ? openModal(SearchModal, props, { screen, size: 'small' })
    : openModal(BrowseModal, props, { screen, windowClass: 'cardlist-add-link-modal' })
  // The dropdown was given `onDone` itself. A modal answers with a promise, so here it runs once
  // that resolves.
  void dialog.then(onDone)
}
