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

async function encode(canvas: HTMLCanvasElement, type: string): Promise<Blob | null> {
  const image = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, `image/${type}`))
  // That is all that browsers say of a canvas beyond their limits.
  if (!image) void services.swalService.error(_('This picture is too large to be saved.'))
  return image
}

function save(file: Blob, name: string): void {
  const url = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href: url, download: name }).click()
  // The browser reads it after the click.
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
}

export const domToCanvas = {
  create(element: HTMLElement, drawing: CanvasDrawing): HTMLCanvasElement {
    const canvas = document.createElement('canvas')
    return canvas.getContext('2d') ? drawing.convert(element, drawing.setSize(element, canvas)) : canvas
  },

  downloadAsImage(canvas: HTMLCanvasElement, name?: string | null, type = 'png'): void {
    void encode(canvas, type).then((image) => image && save(image, `${name || 'download'}.${type}`))
  },

  /** An A4 page with the picture at its own size, 10 mm from the corner. */
  async downloadAsPdf(canvas: HTMLCanvasElement, name: string, type = 'png'): Promise<void> {
    const [image, { jsPDF }] = await Promise.all([encode(canvas, type), import('jspdf')])
    if (!image) return
    const pdf = new jsPDF({ compress: true })
    // Without a size, it is placed at 96 pixels to the inch.
    pdf.addImage(new Uint8Array(await image.arrayBuffer()), type, 10, 10, 0, 0)
    save(pdf.output('blob'), `${name}.pdf`)
  },

  openAsModal(canvas: HTMLCanvasElement, name?: string, type = 'png'): OpenDialog<unknown> {
    const image = { src: canvas.toDataURL(`image/${type}`), alt: name ?? '', style: 'width: 100%' }
    return openModal(() => h('img', image), undefined, { size: 'large' })
  },
}
