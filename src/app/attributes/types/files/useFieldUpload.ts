import { shallowRef } from 'vue'
import { reportUploadFailure } from '@/app/common/files/upload'
import type { FieldPlace } from '../../fieldComponents'

/** Adds files of the device to a field. `progress` is in percent, and null while nothing is under way. */
export function useFieldUpload(props: FieldPlace) {
  const progress = shallowRef<number | null>(null)
  const show = (percent: number) => void (progress.value = percent)
  let running = 0

  /** Answers whether the files are stored. If not, the user has been told why. */
  async function upload(files: File[]): Promise<boolean> {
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
  return { progress, upload }
}
