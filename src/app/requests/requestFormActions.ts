/*
 * Creates, changes and deletes request forms, and submits what was filled into them. The methods
 * give `write` a request to send and a `save` that updates the stores with the outcome.
 * `payloadOf` shapes the outgoing form and is also handed over for reading stored ones, so that
 * both sides have the same keys and the same empty values when they are compared. A setting that
 * it doesn't list isn't sent.
 */
import { forgettable } from '@/app/common/records/forgettable'
import { reportUnclear } from '@/app/common/records/reportUnclear'
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Request, RequestForm } from '@/services/records'
import { reportRefusal, withFilesRead, type Answers } from './answers'
import { arrivalAt } from './arrival'
import { dropBegunRequest } from './begunRequest'
import { isTracked } from './requestStore'

declare module '@/app/registry' {
  interface Services {
    requestFormActions: RequestFormActions
  }
}

/** A stored form, or one that the server has not seen yet. */
export type FormToSave = Partial<RequestForm> & Pick<RequestForm, 'project_id'>

/**
 * Position 0 is a real field, so a test for truthiness would lose it: 0 stays 0, while -1, null
 * and undefined become null.
 */
const indexOrNull = (index?: number | null) => (index != null && index >= 0 ? index : null)

/** A stored form in the words of the request, too. */
const payloadOf = (form: FormToSave) => ({
  project_id: form.project_id,
  name: form.name,
  description: form.description || '',
  header_color: form.header_color || null,
  public_permission: form.public_permission,
  email_required: !!form.email_required,
  send_confirmation_email: !!form.send_confirmation_email,
  email_message: form.email_message || '',
  email_sender: form.email_sender || '',
  request_page: !!form.request_page,
  allow_comments: !!form.allow_comments,
  editable_after_submit: !!form.editable_after_submit,
  allow_request_via_email: !!form.allow_request_via_email,
  notify_requester_of_group_change: !!form.notify_requester_of_group_change,
  anonymous_email_field_idx: indexOrNull(form.anonymous_email_field_idx),
  email_subject_field_idx: indexOrNull(form.email_subject_field_idx),
  email_body_field_idx: indexOrNull(form.email_body_field_idx),
  email_attachments_field_idx: indexOrNull(form.email_attachments_field_idx),
  tracking_group_type_id: form.tracking_group_type_id || null,
  tracking_group_ids: form.tracking_group_ids ?? form.tracking_groups?.map(({ id }) => id) ?? [],
  add_card_to_group_id: form.add_card_to_group_id || null,
  card_model_id: form.card_model_id || null,
  add_to_parent_id: form.add_to_parent_id || null,
  fields: (form.fields ?? []).map(({ attribute, ...field }) => ({
    ...field,
    attribute_id: attribute?.id ?? field.attribute_id,
  })),
})

export class RequestFormActions extends Injectable(
  'cardStore',
  'project_request_formsService',
  'request_formService',
  'requestFormStore',
  'requestStore',
) {
  /**
   * An `id` decides between changing and creating. Either way the whole form is sent, so a setting
   * that the caller leaves out goes to the server as empty, or as undefined for `name` and
   * `public_permission`.
   */
  save(form: FormToSave): Promise<RequestForm> {
    const service = this.project_request_formsService
    const { id, project_id } = form
    // A function, so that no creation is prepared for a form that has an id.
    const create = () =>
      sendOnce(service.create_request_form.prepare(payloadOf(form)).post, {
        makes: 'form',
        of: project_id,
        known: this.requestFormStore.query(),
        find: foundIn<RequestForm>(service.list_request_forms(project_id).get, payloadOf(form), payloadOf),
      })
    // Only a change can be looked up by id. For a new form `find` gets the list of the project's
    // forms to search instead.
    return write({
      send: id
        ? service.update_request_form.prepare({ ...payloadOf(form), request_form_id: id }).put
        : create(),
      lookUp: id
        ? ifChanged<RequestForm>(service.get_request_form(project_id, id).get, payloadOf(form), payloadOf)
        : undefined,
      save: (answer) => this.requestFormStore.upsert(answer),
    })
  }

  submit(form: Pick<RequestForm, 'id' | 'fields'>, data: Answers, email?: string): Promise<Request> {
    // An answer without an id has no tracking page, so it is returned without being stored.
    const save = (answer: Request) => (isTracked(answer) ? this.requestStore.upsert(answer) : answer)
    const send = () => {
      // Prepared when `send` is called, so `arrivalAt` is asked at that moment and not when
      // `submit` begins.
      const { post } = this.request_formService.post_request.prepare({
        request_form_id: form.id,
        data,
        email,
        ...arrivalAt(form),
      })
      return write({ send: post, save, alert: reportUnclear(reportRefusal) })
    }
    return forgettable(withFilesRead(data, send))
  }

  /** The cards that came by the form stay. */
  delete({ id, project_id }: RequestForm): Promise<void> {
    const { cardStore, project_request_formsService, requestFormStore } = this
    const request = project_request_formsService.delete_request_form.prepare({
      project_id,
      request_form_id: id,
    })
    // Brings the stores in line with the deletion: cards lose their link to the form, the form
    // goes, and so does a request begun with it.
    const save = () => {
      const cards = cardStore
        .scopedByProject({ id: project_id })
        .query((card) => card.from_request?.form_id === id)
      // The update ends the match with the query, so the cards are taken out as an array first.
      cardStore.updateMany(cards.toArray(), { from_request: null })
      requestFormStore.removeAll({ id })
      dropBegunRequest(id)
    }
    return write({ send: sendRemoval(request.delete), save })
  }
}
