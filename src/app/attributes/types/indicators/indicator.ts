/** An icon, with its colour if it has one. */
export type Indicator = string | [icon: string, color: string | null]

export const iconOf = (indicator: unknown): string =>
  (Array.isArray(indicator) ? indicator[0] : indicator) as string

export const colorOf = (indicator: Indicator): string | null =>
  Array.isArray(indicator) ? indicator[1] : null
