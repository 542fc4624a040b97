/** The local day so many days from now, "YYYY-MM-DD". */
export function day(offset: number): string {
  const date = new Date()
  date.setDate(date.getDate() + offset)
  const two = (part: number) => String(part).padStart(2, '0')
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

/** The moment so many days (or parts of them) ago, in Unix seconds. */
export const daysAgo = (days: number): number => Math.round(Date.now() / 1000 - days * 86_400)
