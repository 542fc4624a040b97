/** Where the items of a list stand: by what was measured of them, else by what is expected. */
export class Heights<Item extends object> {
  private readonly measured = new WeakMap<Item, { height: number; expected?: number }>()
  private items: readonly Item[] = []
  private tops?: number[]
  private isUsualKnown = false

  constructor(
    private usual: number,
    private readonly heightOf?: (item: Item) => number,
  ) {}

  /** Also when only what is expected of them has changed. */
  setItems(items: readonly Item[]): void {
    this.items = items
    this.tops = undefined
  }

  note(heights: Map<Item, number>): void {
    if (!heights.size) return
    for (const [item, height] of heights) {
      if (height !== this.of(item)) this.tops = undefined
      this.measured.set(item, { height, expected: this.heightOf?.(item) })
    }
    // Only once: each new guess would move all that isn't drawn.
    if (this.isUsualKnown) return
    this.isUsualKnown = true
    this.usual = Math.round([...heights.values()].reduce((sum, height) => sum + height) / heights.size)
  }

  of(item: Item): number {
    const expected = this.heightOf?.(item)
    const known = this.measured.get(item)
    return known && known.expected === expected ? known.height : (expected ?? this.usual)
  }

  /** Of the item at that index; past the last one, the height of the list. */
  topOf(index: number): number {
    if (!this.tops) {
      let y = 0
      this.tops = [0, ...this.items.map((item) => (y += this.of(item)))]
    }
    return this.tops[index]
  }

  /** How many items begin above that height. */
  countAbove(y: number): number {
    let low = 0
    let high = this.items.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.topOf(middle) < y) low = middle + 1
      else high = middle
    }
    return low
  }
}
