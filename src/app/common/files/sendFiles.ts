import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import { sendUnlessDone } from '../records/sendOnce'

/** Uploads files into a workspace, unless they have arrived there without an answer. */
export function sendFiles(project_id: number, files: readonly File[]): Send {
  const name = `files ${project_id} ${files.map((file) => `${file.name} ${file.size}`).join()}`
  const { post } = services.project_filesService.upload_file.prepare({ project_id, files })
  // That is seldom needed.
  return sendUnlessDone(name, post, async () => (await import('./findStored')).findStored(project_id, files))
}
