import { h } from 'vue'
import { services } from '@/app/registry'
import { openModal, type OpenDialog } from '../modal'
import { _ } from '../translation'

declare module '@/app/registry' {
  interface Services {
    domToCanvas: typeof domToCanvas
  }
}

/** Draws one kind of element. Both steps answer the canvas to go on with. */
export interface CanvasDrawing {
  setSize(element: HTMLElement, canvas: HTMLCanvasElement): HTMLCanvasElement
  convert(element: HTMLElement, canvas: HTMLCanvasElement): HTMLCanvasElement
}

export const domToCanvas = {
  create(element: HTMLElement, drawing: CanvasDrawing): HTMLCanvasElement {
    const canvas = document.createElement('canvas')
    return canvas.getContext('2d') ? drawing.convert(element, drawing.setSize(element, canvas)) : canvas
  },

  downloadAsImage(canvas: HTMLCanvasElement, name?: string | null, type = 'png'): void {
    canvas.toBlob((image) => {
      // That is all that browsers say of a canvas beyond their limits.
      if (!image) return void services.swalService.error(_('This picture is too large to be saved.'))
      const url = URL.createObjectURL(image)
      Object.assign(document.createElement('a'), {
        href: url,
        download: `${name || 'download'}.${type}`,
      }).click()
      // The browser reads it after the click.
      setTimeout(() => URL.revokeObjectURL(url), 60_000)
    }, `image/${type}`)
  },

  openAsModal(canvas: HTMLCanvasElement, name?: string, type = 'png'): OpenDialog<unknown> {
    const image = { src: canvas.toDataURL(`image/${type}`), alt: name ?? '', style: 'width: 100%' }
    return openModal(() => h('img', image), undefined, { size: 'large' })
  },
}
