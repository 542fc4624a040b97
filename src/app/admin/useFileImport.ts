import { useUpload } from '@/app/common/files/upload'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'

/** Asks for a file and hands it to the server, which works through it later. The upload outlives its panel. */
export function useFileImport() {
  const { progress, upload } = useUpload()

  async function importFile(request: (file: File) => Send, acceptedText: string): Promise<void> {
    const file = await services.fileSelectModal.open().catch(() => null)
    if (file && (await upload(request(file))) !== undefined) void services.swalService.info(acceptedText)
  }
  return { progress, importFile }
}
