/** A share in whole percent, halves rounded up; of nothing, 0. */
export const percentage = (part: number, whole: number): number =>
  whole ? Math.round((part * 100) / whole) : 0
