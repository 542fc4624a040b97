import type { Off } from '@/store/emitter'

const tries = 16
const firstWait = 1000
const growth = 1.2

/** The browser would else remember the failure. */
export const uncached = (address: string) =>
  /^(data|blob):/i.test(address)
    ? address
    : address.replace(/^[^#]*/, (url) => `${url}${url.includes('?') ? '&' : '?'}${Date.now()}`)

/** Loads a picture that may not be there yet. It has `ended` when it shows, or when there is no more hope. */
export function loadWithRetries(image: HTMLImageElement, address: string, ended: () => void): Off {
  let failures = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const load = () => (image.src = uncached(address))

  image.onload = ended
  image.onerror = () => {
    const wait = firstWait * growth ** failures++
    timer = setTimeout(failures < tries ? load : ended, wait)
  }
  load()

  return () => {
    clearTimeout(timer)
    image.onload = image.onerror = null
  }
}
