import { ref } from 'vue'
import { replaceService } from '@/app/registry'

/** Switched off, everything here behaves as it does while the server cannot be reached. */
export const connected = ref(true)

replaceService('connectivity', {
  get offline() {
    return !connected.value
  },
})
