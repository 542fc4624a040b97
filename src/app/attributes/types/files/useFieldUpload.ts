import { computed, shallowRef } from 'vue'
import { unsentFiles, type UnsentFile } from '@/app/common/files/unsentFiles'
import { reportUploadFailure } from '@/app/common/files/upload'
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
        if (failure) reportUploadFailure(failure)
        resolve(false)
      })
    })
    if (!--running) progress.value = null
    return isStored
  }

  /** Answers whether the files are stored. If not, the user has been told why, and they are among the `unsent`. */
  async function upload(files: File[]): Promise<boolean> {
    const isStored = await send(files)
    const place = draftKey(props)
    if (!isStored && place) unsentFiles.add(place, files)
    return isStored
  }

  async function retry(unsent: UnsentFile): Promise<void> {
    if (await send([unsent.file])) unsentFiles.remove(unsent)
  }

  const unsent = computed(() => unsentFiles.of(draftKey(props)))
  return { progress, unsent, upload, retry }
}
