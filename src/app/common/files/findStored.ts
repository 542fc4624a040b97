import { services } from '@/app/registry'
import type { StoredFile } from '@/services/records'
import { quietly } from '../records/write'

/** A workspace may have several files of a name and a size. */
async function isSame(file: File, { url }: StoredFile): Promise<boolean> {
  const [sent, stored] = await Promise.all(
    [file, await fetch(services.baseUrl.join(url))].map((one) => one.arrayBuffer()),
  )
  const bytes = new Uint8Array(stored)
  return sent.byteLength === bytes.length && new Uint8Array(sent).every((byte, at) => byte === bytes[at])
}

async function find(project_id: number, file: File): Promise<StoredFile> {
  const { get } = services.project_filesService.list_files.prepare({ project_id, search: file.name })
  const newest = (await quietly<StoredFile[]>(get))
    .filter(({ name, size }) => name === file.name && size === file.size)
    .sort((a, b) => b.id - a.id)
    .at(0)
  if (newest && (await isSame(file, newest))) return newest
  throw new Error('The file has not arrived')
}

/** The files as a workspace has them. Rejects if one is missing. */
export const findStored = (project_id: number, files: readonly File[]): Promise<StoredFile[]> =>
  Promise.all(files.map((file) => find(project_id, file)))
