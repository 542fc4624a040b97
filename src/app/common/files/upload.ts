import { ref } from 'vue'
import { services } from '@/app/registry'
import type { ApiFailure, OnFailure, Send } from '@/services/apiTypes'
import { withColon } from '../text/withColon'
import { _ } from '../translation'

export interface UploadOptions {
  /** Hears the sent part, in whole percent. */
  onProgress?: (percent: number) => void
  /** Takes the place of the message about a failure. */
  onFailure?: OnFailure
}

/** How an `ImageField` sends its file. */
export interface ImageUpload {
  request(file: File): Send
  /** Gets the server's answer, also when the field has gone by then. */
  save(answer: unknown): void
}

function reasonOf({ status, data }: ApiFailure): string | undefined {
  if (status === 413) return _('The file is too large.')
  if (data.error) return _(data.error)
  return status ? undefined : _('The server cannot be reached.')
}

/** Names the file, if it was one alone. Answers once the message is closed. */
export function reportUploadFailure(failure: ApiFailure, files: File[] = []): Promise<unknown> {
  const message = _('An error occured while uploading your file')
  const text = reasonOf(failure)
  const reason = text && files.length === 1 ? `${withColon(files[0].name)} ${text}` : text
  const { swalService } = services
  return (reason ? swalService.error(reason, message) : swalService.error(message)).catch(() => {})
}

/**
 * Sends a request with files. Answers nothing when it failed, which the user has been told by then.
 *
 *     const files = await upload(project_filesService.upload_file.prepare({ project_id, files }).post)
 */
export async function upload<Data>(
  send: Send,
  { onProgress, onFailure = (failure) => void reportUploadFailure(failure) }: UploadOptions = {},
): Promise<Data | undefined> {
  const answer = await send<Data>(null, onFailure, { onProgress })
  return answer?.data
}

/** `upload` for a screen that shows its progress, which is null while none is under way. */
export function useUpload() {
  const progress = ref<number | null>(null)
  const show = (percent: number) => (progress.value = Math.max(1, percent))

  const uploadHere = async <Data>(send: Send, onFailure?: OnFailure): Promise<Data | undefined> => {
    // Files have been taken, although nothing has been sent.
    show(1)
    try {
      return await upload<Data>(send, { onProgress: show, onFailure })
    } finally {
      progress.value = null
    }
  }
  return { progress, upload: uploadHere }
}
