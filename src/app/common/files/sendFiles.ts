import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import { neededOffline } from '../lazy/prefetch'
import { asSend } from '../records/sendOnce'
import { sendOrLookUp } from '../records/write'

const finding = neededOffline(() => import('./findStored'))

/** Uploads files into a workspace. When the answer was lost, it looks whether they have arrived. */
export function sendFiles(project_id: number, files: readonly File[]): Send {
  const { post } = services.project_filesService.upload_file.prepare({ project_id, files })
  const lookUp = async () => (await finding()).findStored(project_id, files)
  return asSend((options) => sendOrLookUp({ send: post, options, lookUp }))
}
