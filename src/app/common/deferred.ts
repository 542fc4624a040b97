/** A promise that others wait for, and the function that settles it. */
export class Deferred {
  settle!: () => void
  readonly promise = new Promise<void>((resolve) => (this.settle = resolve))
}
