/*
 * Draws pictures as SVG text: avatars, covers, the logo and illustrations. The functions put
 * shapes together and leave the frame to `svg`, some of them by way of `drawing`. Nothing is
 * stored, and the same arguments give the same picture again. `svg` inserts its content as it is,
 * so text from outside must be escaped first, as `avatarPicture` does with the initials.
 */
import { escapeHtml } from '../pages/html.ts'

/** The same numbers between 0 and 1 for the same seed, so that pictures never change. */
function numbersFrom(seed: string): () => number {
  let state = 7
  // Folds the seed into one unsigned 32-bit number: "a" gives 7 * 31 + 97 = 314. `>>> 0` cuts off
  // what grows beyond 32 bits.
  for (const sign of seed) state = (state * 31 + sign.charCodeAt(0)) >>> 0
  return () => {
    // `Math.imul` keeps the low 32 bits of a product that would be too large for an exact ordinary
    // number.
    state = (Math.imul(state ^ (state >>> 15), 2246822519) + 3266489917) >>> 0
    // The inner `>>> 0` makes the result of `^` unsigned. Divided by 2 ** 32 it can be 0 but never
    // reaches 1.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32
  }
}

export const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`

/** A person's initials on a colour of their own. */
export function avatarPicture(name: string, id: number): string {
  // Neighbouring ids land far apart on the colour circle: 1 gives 137.5, 2 gives 275, and 3 gives
  // 412.5 - 360 = 52.5.
  const hue = (id * 137.5) % 360
  // Words are runs of letters in any script, so "Anna-Maria Lopez" becomes "AM". A name without
  // letters gets "?".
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

/** The product's mark and name, for a light ground. */
export const logoPicture = (): string =>
  svg(
    132,
    28,
    `<rect width="28" height="28" rx="7" fill="#17657f"/>
    <path d="M6 20V9l8 7 8-7v11" fill="none" stroke="#fff" stroke-width="3" stroke-linejoin="round" stroke-linecap="round"/>
    <text x="38" y="21" fill="#1d2930" font-family="system-ui, sans-serif" font-size="20" font-weight="700"
      textLength="92" lengthAdjust="spacingAndGlyphs">Morvane</text>`,
  )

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

const drawing = (shapes: string) =>
  svg(
    160,
    120,
    `<g fill="#fff" stroke="#17657f" stroke-width="3" stroke-linecap="round" stroke-linejoin="round">${shapes}</g>`,
  )

/**
 * `x` and `y` are the middle of the head; the shoulders reach 24 to each side and end 46 below.
 * Later shapes cover earlier ones, which is why the middle person of a group is drawn last.
 */
const person = (x: number, y: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="13" fill="${fill}"/><path d="M${x - 24} ${y + 46}v-4a24 22 0 0 1 48 0v4Z" fill="${fill}"/>`

/** The heads of the steps by which an organisation is made. */
export const creatorPictures = {
  welcome: () =>
    drawing(`<rect x="14" y="20" width="132" height="88" rx="10" fill="#e3eff3"/>
    <rect x="26" y="34" width="30" height="24" rx="4"/><rect x="26" y="66" width="30" height="24" rx="4"/>
    <rect x="65" y="34" width="30" height="38" rx="4"/><rect x="104" y="34" width="30" height="24" rx="4"/>
    <circle cx="130" cy="96" r="18" fill="#17657f"/><path d="M130 88v16m-8-8h16" stroke="#fff"/>`),
  'send-invite': () =>
    drawing(
      `<rect x="12" y="16" width="136" height="90" rx="10" fill="#e3eff3"/><path d="m17 23 63 46 63-46" fill="none"/>`,
    ),
  'invite-members': () =>
    drawing(person(38, 46, '#fff') + person(122, 46, '#fff') + person(80, 58, '#e3eff3')),
}

/** Behind the name of an organisation that has chosen no banner. */
export const bannerPattern = (): string =>
  svg(
    1200,
    240,
    `<pattern id="dots" width="16" height="16" patternUnits="userSpaceOnUse">
    <rect width="16" height="16" fill="#e9edef"/><circle cx="8" cy="8" r="1.2" fill="#cfd7db"/></pattern>
    <rect width="1200" height="240" fill="url(#dots)"/>`,
  )

/** A quiet landscape, different for every name. */
export function coverPicture(name: string): string {
  // Each call moves the sequence on, so the order of the draws belongs to the picture: hue, then
  // the two places of the circle, then seven heights for each ridge. One more draw in between
  // would change the covers of existing names.
  const next = numbersFrom(name)
  const hue = Math.floor(next() * 360)
  const [width, height, ridges] = [960, 540, 5]
  const ridge = (index: number) => {
    // Ridges start lower one by one, 70.2 apart: the first lies around 226.8, the last around
    // 507.6. Each point strays from that by up to 59.4 either way.
    const top = height * (0.42 + index * 0.13)
    const swing = height * 0.11
    const points = Array.from({ length: 7 }, (_, step) => {
      const x = (step * width) / 6
      return `${x.toFixed(0)} ${(top + (next() - 0.5) * swing * 2).toFixed(0)}`
    })
    // `slice(1)` shifts the index, so `points[step]` is the point before `point`. Both control
    // points stand halfway across, each at the height of its own end, which makes the curve level
    // at every point and the joins smooth.
    const path = points.slice(1).map((point, step) => {
      const [fromX, fromY] = points[step].split(' ')
      const [toX, toY] = point.split(' ')
      const middle = (Number(fromX) + Number(toX)) / 2
      return `C${middle} ${fromY} ${middle} ${toY} ${toX} ${toY}`
    })
    // From 74 down to 26 in steps of 12: ridges painted later stand in front and are darker.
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
