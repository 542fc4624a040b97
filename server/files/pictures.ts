import { escapeHtml } from '../pages/html.ts'

/** The same numbers between 0 and 1 for the same seed, so that pictures never change. */
function numbersFrom(seed: string): () => number {
  let state = 7
  for (const sign of seed) state = (state * 31 + sign.charCodeAt(0)) >>> 0
  return () => {
    state = (Math.imul(state ^ (state >>> 15), 2246822519) + 3266489917) >>> 0
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32
  }
}

const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`

/** A person's initials on a colour of their own. */
export function avatarPicture(name: string, id: number): string {
  const hue = (id * 137.5) % 360
  const initials = (name.match(/\p{L}+/gu) ?? ['?'])
    .map((word) => word[0].toUpperCase())
    .slice(0, 2)
    .join('')
  return svg(
    96,
    96,
    `<rect width="96" height="96" fill="hsl(${hue} 48% 42%)"/>
    <circle cx="74" cy="20" r="44" fill="hsl(${hue + 24} 55% 52%)" opacity=".55"/>
    <text x="48" y="50" fill="#fff" font-family="system-ui, sans-serif" font-size="38" font-weight="600"
      text-anchor="middle" dominant-baseline="central">${escapeHtml(initials)}</text>`,
  )
}

/** A message, and the card that it becomes. */
export const mailToCardPicture = (): string =>
  svg(
    320,
    96,
    `<g fill="none" stroke="#17657f" stroke-width="3" stroke-linecap="round" stroke-linejoin="round">
    <rect x="12" y="16" width="96" height="64" rx="8" fill="#e3eff3"/><path d="m16 22 44 32 44-32"/>
    <path d="M132 48h44m-12-12 12 12-12 12"/>
    <rect x="200" y="16" width="108" height="64" rx="8" fill="#fff"/><path d="M214 34h64"/>
    <path d="M214 50h80M214 64h48" stroke="#b9c4ca"/></g>`,
  )

/** A card that comes again and again. */
export const recurringCardPicture = (): string =>
  svg(
    320,
    104,
    `<g fill="none" stroke="#17657f" stroke-width="3" stroke-linecap="round" stroke-linejoin="round">
    <rect x="12" y="22" width="100" height="60" rx="8" fill="#e3eff3"/><path d="M26 40h56"/>
    <path d="M172 42a20 20 0 1 0 2 14m0-26v14h-14"/>
    <rect x="216" y="10" width="92" height="60" rx="8" fill="#fff" stroke="#b9c4ca"/>
    <rect x="200" y="30" width="92" height="60" rx="8" fill="#fff"/><path d="M214 48h56"/>
    <path d="M26 58h70M214 66h62" stroke="#b9c4ca"/></g>`,
  )

/** A quiet landscape, different for every name. */
export function coverPicture(name: string): string {
  const next = numbersFrom(name)
  const hue = Math.floor(next() * 360)
  const [width, height, ridges] = [960, 540, 5]
  const ridge = (index: number) => {
    const top = height * (0.42 + index * 0.13)
    const swing = height * 0.11
    const points = Array.from({ length: 7 }, (_, step) => {
      const x = (step * width) / 6
      return `${x.toFixed(0)} ${(top + (next() - 0.5) * swing * 2).toFixed(0)}`
    })
    const path = points.slice(1).map((point, step) => {
      const [fromX, fromY] = points[step].split(' ')
      const [toX, toY] = point.split(' ')
      const middle = (Number(fromX) + Number(toX)) / 2
      return `C${middle} ${fromY} ${middle} ${toY} ${toX} ${toY}`
    })
    const lightness = 74 - index * 12
    return `<path d="M${points[0]}${path.join('')}V${height}H0Z" fill="hsl(${hue + index * 9} 34% ${lightness}%)"/>`
  }
  return svg(
    width,
    height,
    `<defs><linearGradient id="sky" x2="0" y2="1"><stop stop-color="hsl(${hue + 30} 62% 84%)"/>
      <stop offset="1" stop-color="hsl(${hue - 30} 70% 94%)"/></linearGradient></defs>
    <rect width="${width}" height="${height}" fill="url(#sky)"/>
    <circle cx="${(160 + next() * 640).toFixed(0)}" cy="${(110 + next() * 80).toFixed(0)}" r="46" fill="#fff" opacity=".85"/>
    ${Array.from({ length: ridges }, (_, index) => ridge(index)).join('')}`,
  )
}
