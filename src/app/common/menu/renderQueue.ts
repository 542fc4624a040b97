declare module '@/app/registry' {
  interface Services {
    prettyMenuRenderQueue: RenderQueue
  }
}

/** Runs one job per animation frame, so that many nested lists don't hold up the menu they belong to. */
export class RenderQueue {
  private readonly waiting: (() => void)[] = []
  private current?: { job: () => void; frame: number }

  /** The answer takes the job back if it has not run yet. */
  add(job: () => void): () => void {
    this.waiting.push(job)
    if (!this.current) this.next()
    return () => this.remove(job)
  }

  private next(): void {
    const job = this.waiting.shift()
    this.current = job && {
      job,
      frame: requestAnimationFrame(() => {
        try {
          job()
        } finally {
          this.next()
        }
      }),
    }
  }

  private remove(job: () => void): void {
    const index = this.waiting.indexOf(job)
    if (index >= 0) this.waiting.splice(index, 1)
    else if (this.current?.job === job) {
      cancelAnimationFrame(this.current.frame)
      this.next()
    }
  }
}

export const renderQueue = new RenderQueue()
