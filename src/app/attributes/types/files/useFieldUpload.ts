import { computed, shallowRef } from 'vue'
import { unsentFiles, type UnsentFile } from '@/app/common/files/unsentFiles'
import { reportUploadFailure } from '@/app/common/files/upload'
import { mayBeDone } from '@/app/common/records/write'
import type { FieldPlace } from '../../fieldComponents'
import { draftKey } from '../content/editorData'

/** Adds files of the device to a field. `progress` is in percent, and null while nothing is under way. */
export function useFieldUpload(props: FieldPlace) {
  const progress = shallowRef<number | null>(null)
  const show = (percent: number) => void (progress.value = percent)
  let running = 0

  async function send(files: File[]): Promise<boolean> {
    running++
    show(0)
    const isStored = await new Promise<boolean>((resolve) => {
      const { attributeGroup, attribute, obj } = props
      const stored = () => resolve(true)
      attributeGroup.appendFilesObjAttribute(obj, attribute, files, stored, show, (failure) => {
        // The server may no longer have what an earlier try had uploaded.
        if (!mayBeDone(failure)) unsentFiles.noteUploaded(files)
        if (failure?.status === 413 && files.length > 1) return resolve(sendEach(files))
        if (failure) void reportUploadFailure(failure, files)
        resolve(false)
      })
    })
    if (!--running) progress.value = null
    return isStored
  }

  /** A file that is too large must not hold the others back. */
  async function sendEach(files: File[]): Promise<boolean> {
    const refused: File[] = []
    for (const file of files) {
      const unsent = unsentFiles.all().find((one) => one.file === file)
      if (!(await send([file]))) refused.push(file)
      else if (unsent) await unsentFiles.remove(unsent)
    }
    return !refused.length
  }

  /** Answers whether the files are stored. If not, the user has been told why, and they are among the `unsent`. */
  function upload(files: File[]): Promise<boolean> {
    const place = draftKey(props)
    return place ? unsentFiles.send(unsentFiles.add(place, files), () => send(files)) : send(files)
  }

  const retry = (unsent: UnsentFile): Promise<unknown> =>
    unsentFiles.send([unsent], () => send([unsent.file])).catch(reportUploadFailure)

  const unsent = computed(() => {
    const here = draftKey(props)
    return unsentFiles.failed().filter(({ place }) => place === here)
  })
  return { progress, unsent, upload, retry }
}
