import { reconcileTexts } from '@/app/common/panels/changesToSave'
import { alerted } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { RequestForm } from '@/services/records'
import { draftOf, formToSave, mergeDrafts, type FormDraft } from './formDraft'

/** A form is saved whole, so the user's changes are laid over what the server holds just before. */
export async function saveForm(
  edited: FormDraft,
  original: FormDraft,
  tried: readonly FormDraft[],
): Promise<RequestForm> {
  const { requestFormActions, requestFormStore } = services
  const { id, project_id } = edited
  if (!id) return requestFormActions.save(formToSave(edited))
  const stored = await alerted(requestFormStore.loader().get.load(project_id, id))
  const versions = { original, edited, stored: draftOf(stored) }
  await reconcileTexts(versions, ['description', 'email_message'])
  return requestFormActions.save(formToSave(mergeDrafts(versions, tried)))
}
