import { promiseTimeout } from '@vueuse/core'
import { uncached } from '@/app/common/rich-text/pictures/loadWithRetries'

const TRIES = 16

const loads = (url: string) =>
  new Promise<boolean>((resolve) => {
    const image = new Image()
    image.onload = () => resolve(true)
    image.onerror = () => resolve(false)
    image.src = uncached(url)
  })

/** A picture that has just been uploaded may take a while to be at its address. Gives up after some 17 seconds. */
export async function isServed(url: string, isWanted: () => boolean): Promise<boolean> {
  for (let tries = 0; tries < TRIES && isWanted(); tries++) {
    if (await loads(url)) return true
    await promiseTimeout(200 * 1.2 ** tries)
  }
  return false
}
