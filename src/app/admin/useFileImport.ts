import { reportUploadFailure, useUpload } from '@/app/common/files/upload'
import { mayBeDone } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { OnFailure, Send } from '@/services/apiTypes'

/** The server works through an import later: only the lists tell whether one without an answer has arrived. */
export const reportImport =
  (report: OnFailure): OnFailure =>
  (failure) => {
    if (!mayBeDone(failure)) return report(failure)
    void services.swalService.error(_('The server gave no clear answer. Your request may have arrived.'))
  }

/** Asks for a file and hands it to the server, which works through it later. The upload outlives its panel. */
export function useFileImport() {
  const { progress, upload } = useUpload()
  const onFailure = reportImport((failure) => void reportUploadFailure(failure))

  async function importFile(request: (file: File) => Send, acceptedText: string): Promise<void> {
    const file = await services.fileSelectModal.open().catch(() => null)
    const isAccepted = file && (await upload(request(file), onFailure)) !== undefined
    if (isAccepted) void services.swalService.info(acceptedText)
  }
  return { progress, importFile }
}
