import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { StoredFile } from '@/services/records'
import { sendUnlessDone } from '../records/sendOnce'
import { quietly } from '../records/write'

/** A workspace may have several files of a name and a size. */
async function isSame(file: File, { url }: StoredFile): Promise<boolean> {
  const [sent, stored] = await Promise.all(
    [file, await fetch(services.baseUrl.join(url))].map((one) => one.arrayBuffer()),
  )
  const bytes = new Uint8Array(stored)
  return sent.byteLength === bytes.length && new Uint8Array(sent).every((byte, at) => byte === bytes[at])
}

/** Uploads files into a workspace, unless they have arrived there without an answer. */
export function sendFiles(project_id: number, files: readonly File[]): Send {
  const { list_files, upload_file } = services.project_filesService
  const findStored = async (file: File) => {
    const { get } = list_files.prepare({ project_id, search: file.name })
    const newest = (await quietly<StoredFile[]>(get))
      .filter(({ name, size }) => name === file.name && size === file.size)
      .sort((a, b) => b.id - a.id)
      .at(0)
    if (newest && (await isSame(file, newest))) return newest
    throw new Error('The file has not arrived')
  }
  const name = `files ${project_id} ${files.map((file) => `${file.name} ${file.size}`).join()}`
  const { post } = upload_file.prepare({ project_id, files })
  return sendUnlessDone(name, post, () => Promise.all(files.map(findStored)))
}
