import { reportUploadFailure, useUpload } from '@/app/common/files/upload'
import { reportUnclear } from '@/app/common/records/reportUnclear'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'

/** Asks for a file and hands it to the server, which works through it later. The upload outlives its panel. */
export function useFileImport() {
  const { progress, upload } = useUpload()
  const onFailure = reportUnclear((failure) => void reportUploadFailure(failure))

  async function choose(ask?: (file: File) => Promise<void>): Promise<File> {
    const file = await services.fileSelectModal.open()
    await ask?.(file)
    return file
  }

  /** What `ask` refuses is not sent. */
  async function importFile(
    request: (file: File) => Send,
    acceptedText: string,
    ask?: (file: File) => Promise<void>,
  ): Promise<void> {
    const file = await choose(ask).catch(() => null)
    const isAccepted = file && (await upload(request(file), onFailure)) !== undefined
    if (isAccepted) void services.swalService.info(acceptedText)
  }
  return { progress, importFile }
}
