/**
 * Gathers the window's resize events into one reading per frame and passes it to the registered
 * handlers. The first event books a frame, and later ones are dropped until it runs. Between runs,
 * `getSize` answers the last reading.
 */
declare module '@/app/registry' {
  interface Services {
    optimizedWindowResize: WindowResize
  }
}

type ResizeHandler = (width: number, height: number) => void

/** Tells of new window sizes, at most once per frame, however many resize events arrive. */
export class WindowResize {
  private readonly handlers: ResizeHandler[] = []
  private size = this.read()
  private scheduled = false

  constructor() {
    window.addEventListener('resize', () => {
      if (this.scheduled) return
      this.scheduled = true
      requestAnimationFrame(() => this.run())
    })
  }

  add(handler?: ResizeHandler): void {
    if (handler) this.handlers.push(handler)
  }

  remove(handler: ResizeHandler): void {
    // A handler added twice needs two removals.
    const index = this.handlers.indexOf(handler)
    if (index >= 0) this.handlers.splice(index, 1)
  }

  getSize(): { width: number; height: number } {
    return this.size
  }

  private read() {
    return { width: window.innerWidth, height: window.innerHeight }
  }

  private run(): void {
    // Cleared first, so that a handler that throws cannot block later resizes.
    this.scheduled = false
    this.size = this.read()
    // Loops over a copy, because a handler that removes itself would otherwise make the loop skip
    // the next one.
    for (const handler of [...this.handlers]) handler(this.size.width, this.size.height)
  }
}
