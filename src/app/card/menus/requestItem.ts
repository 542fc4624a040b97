/*
 * Offers to turn a card into a request through one of the workspace's forms, or to delete the
 * request that it came from. A card has at most one of the two entries, as from_request is tested
 * first. Choosing a form leads to createRequest, which asks for an address only if the form has no
 * field for it.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { promised } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, Project, RequestForm } from '@/services/records'
import { onlineItem } from './cardMenu'

const inputValidator = (address: string) =>
  /@.*\.[a-z]/.test(address) ? Promise.resolve() : Promise.reject(new Error(_('Invalid email address!')))

/**
 * Field index 0 counts as a field, hence the comparison with null.
 */
function createRequest(card: Card, form: RequestForm): void {
  const { cardActions, swalService } = services
  // One of the form's fields holds the address.
  if (form.anonymous_email_field_idx != null) return cardActions.createRequest(card, form, null)
  // The callbacks are wrapped in a promise, so that the dialog can follow the outcome of the
  // request.
  void swalService.input(
    _('Address email to associate with the request:'),
    (address) =>
      promised<unknown>((done, failed) => cardActions.createRequest(card, form, address, done, failed)),
    { inputValidator },
  )
}

/** Makes a request of the card, as if it had come through a form, or takes that back. */
export function requestItem(card: Card, project: Project, canBecomeOne: boolean): MenuItemSpec | false {
  const { cardActions, requestFormStore, rolePermissions, swalService } = services
  const may = (action: 'CREATE' | 'DELETE') => rolePermissions.isAllowedInProject(project, 'request', action)
  if (card.from_request) {
    const remove = () => swalService.confirmDelete(() => cardActions.deleteRequest(card))
    return may('DELETE') && onlineItem(_('Delete associated request'), 'inbox', remove)
  }
  const forms = requestFormStore.scopedByProject(project).query().toArray()
  if (!canBecomeOne || !forms.length || !may('CREATE')) return false
  return {
    ...onlineItem(_('Create a request'), 'inbox'),
    submenu: [
      { subheader: _('Select which form to use:') },
      ...forms.map((form) => onlineItem(form.name, null, () => createRequest(card, form))),
    ],
  }
}
