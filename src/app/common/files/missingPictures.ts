import { appEvents } from '../appEvents'
import './missingPictures.css'

const isImage = (target: EventTarget | null) => target instanceof HTMLImageElement

/** A background tells nobody that it failed. Whether it can be had now, a picture of its own finds out. */
function drawAgain(element: HTMLElement): void {
  const { backgroundImage } = element.style
  const probe = new Image()
  probe.onload = () => {
    if (element.style.backgroundImage !== backgroundImage) return
    element.style.backgroundImage = ''
    // The browser must see it go to ask for it again.
    void getComputedStyle(element).backgroundImage
    element.style.backgroundImage = backgroundImage
  }
  probe.src = /^url\("(.*)"\)$/.exec(backgroundImage)?.[1] ?? ''
}

/**
 * Pictures that could not be fetched are plain shapes, and come when the connection is back. Listening once for all of
 * them costs the thousands on a board nothing.
 */
export function fetchMissingPictures(): void {
  const note = ({ type, target }: Event) =>
    isImage(target) && target.toggleAttribute('data-missing', type === 'error')
  for (const type of ['error', 'load']) document.addEventListener(type, note, true)

  appEvents.on('connectivityChanged', (connected) => {
    if (!connected) return
    for (const image of document.querySelectorAll<HTMLImageElement>('img[data-missing]'))
      image.setAttribute('src', image.src)
    document.querySelectorAll<HTMLElement>('[style*="url("]').forEach(drawAgain)
  })
}
