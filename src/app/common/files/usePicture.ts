import { ref, watch, type Ref } from 'vue'
import { pictureUrl } from '../safe'

/** The address at which a picture can be shown, wherever it is: on a server, or a file of this device. */
export function usePicture(source: () => File | string | null | undefined): Ref<string | undefined> {
  const address = ref<string>()
  watch(
    source,
    (source, _, onCleanup) => {
      if (!(source instanceof File)) return (address.value = pictureUrl(source))
      const url = (address.value = URL.createObjectURL(source))
      onCleanup(() => URL.revokeObjectURL(url))
    },
    { immediate: true },
  )
  return address
}
