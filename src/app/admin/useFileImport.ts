import { reportUploadFailure, useUpload } from '@/app/common/files/upload'
import { reportUnclear } from '@/app/common/records/reportUnclear'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'

/** Asks for a file and hands it to the server, which works through it later. The upload outlives its panel. */
export function useFileImport() {
  const { progress, upload } = useUpload()
  const onFailure = reportUnclear((failure) => void reportUploadFailure(failure))

  async function importFile(request: (file: File) => Send, acceptedText: string): Promise<void> {
    const file = await services.fileSelectModal.open().catch(() => null)
    const isAccepted = file && (await upload(request(file), onFailure)) !== undefined
    if (isAccepted) void services.swalService.info(acceptedText)
  }
  return { progress, importFile }
}
