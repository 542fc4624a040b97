import { alerting } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { RequestForm } from '@/services/records'
import type { OnLoadFailure } from '@/store'
import { draftOf, formToSave, mergeDrafts, type FormDraft } from './formDraft'

/** A form is saved whole, so the user's changes are laid over what the server holds just before. */
export async function saveForm(edited: FormDraft, original: FormDraft): Promise<RequestForm> {
  const { requestFormActions, requestFormStore } = services
  const { id, project_id } = edited
  if (!id) return requestFormActions.save(formToSave(edited))
  const report = alerting() as OnLoadFailure
  const stored = await requestFormStore.loader().get.load(project_id, id, undefined, report)
  return requestFormActions.save(formToSave(mergeDrafts({ original, edited, stored: draftOf(stored) })))
}
