import { computed, onUnmounted, shallowRef, type WritableComputedRef } from 'vue'
import { hideProcessingMessage, showProcessingMessage } from '@/app/common/alerts/processingMessages'

let count = 0

/** Whether a dialog's work runs. It goes on without the dialog: a line then says so until it ends. */
export function useLongWork(message: string): WritableComputedRef<boolean> {
  const label = `long work ${++count}`
  const isRunning = shallowRef(false)
  onUnmounted(() => isRunning.value && showProcessingMessage(message, label))
  return computed({
    get: () => isRunning.value,
    set(runs) {
      isRunning.value = runs
      if (!runs) hideProcessingMessage(label)
    },
  })
}
