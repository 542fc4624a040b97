import type { Directive } from 'vue'
import { pictureUrl } from '../safe'

const firstWait = 1000
const growth = 1.5

type Address = string | null | undefined

/** Loads a picture that the server may not have ready yet, and shows it once it is there. */
class Attempts {
  private url?: string
  private count = 0
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly image: HTMLImageElement,
    private readonly max: number,
  ) {
    image.style.transition = 'opacity var(--slide)'
    image.addEventListener('load', this.show)
    image.addEventListener('error', this.retry)
  }

  begin(address: Address): void {
    clearTimeout(this.timer)
    this.count = 0
    this.url = pictureUrl(address)
    this.load()
  }

  end(): void {
    clearTimeout(this.timer)
    this.image.removeEventListener('load', this.show)
    this.image.removeEventListener('error', this.retry)
  }

  private load(): void {
    const { image, url } = this
    image.style.opacity = '0'
    if (url) image.src = url
    else image.removeAttribute('src')
  }

  private readonly show = () => {
    const { image } = this
    image.style.display = ''
    // Measuring makes the browser see it transparent first, so that it fades in.
    void image.offsetWidth
    image.style.opacity = ''
  }

  private readonly retry = () => {
    this.image.style.display = 'none'
    if (++this.count >= this.max) return
    this.timer = setTimeout(() => this.load(), firstWait * growth ** (this.count - 1))
  }
}

const running = new WeakMap<HTMLImageElement, Attempts>()

/** The address of a picture that is asked for again while it fails: 5 times, or `v-try-image-src:3="url"`. */
export const vTryImageSrc: Directive<HTMLImageElement, Address> = {
  beforeMount(image, { value, arg }) {
    const attempts = new Attempts(image, Number(arg ?? 5))
    running.set(image, attempts)
    attempts.begin(value)
  },
  updated(image, { value, oldValue }) {
    if (value !== oldValue) running.get(image)!.begin(value)
  },
  beforeUnmount(image) {
    running.get(image)!.end()
  },
}
