import { write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { RequestForm } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    requestFormActions: RequestFormActions
  }
}

export class RequestFormActions extends Injectable(
  'cardStore',
  'project_request_formsService',
  'requestFormStore',
) {
  /** The cards that came by the form stay. */
  delete({ id, project_id }: RequestForm, done?: () => void, failed?: OnRefused): Promise<void> {
    const { cardStore, project_request_formsService, requestFormStore } = this
    const request = project_request_formsService.delete_request_form.prepare({
      project_id,
      request_form_id: id,
    })
    const save = () => {
      const cards = cardStore
        .scopedByProject({ id: project_id })
        .query((card) => card.from_request?.form_id === id)
      cardStore.updateMany(cards.toArray(), { from_request: null })
      requestFormStore.removeAll({ id })
    }
    return write({ send: request.delete, save, done, failed })
  }
}
