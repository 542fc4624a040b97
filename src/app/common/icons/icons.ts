/**
 * Turns an icon's stored name into the CSS classes that draw it. The lists are written as blocks
 * of text and split on whitespace, so line breaks in them don't matter, but a name can't hold a
 * space. Three of them become aliases by a prefix, the last with `-fill` added, and are merged
 * with handwritten pairs into one map. `iconClass` looks a name up there first and then goes by
 * the prefix of what it has, so an alias and a class given directly end on the same path.
 */
const words = (text: string): string[] => text.trim().split(/\s+/)

/** The names that icon pickers offer, in their order. Records store such names. */
export const availableIcons = words(`
  comments road anchor rocket line-chart bolt bomb flask globe leaf lock magic magnet paw retweet
  unlock alarm asterisk at award bag ban bank bar-chart gant basket battery bell bicycle binoculars
  birthday-cake text book bookmarks box braces bricks suitcase broadcast brush bucket bug buildings
  bullseye calculator calendar calendar-check camera camera-video shopping-cart cash check checkbox
  clipboard clock cloud rain code coin compass cone controller cpu credit-card cup bitcoin dollar euro
  diargram dice display door droplet earbuds whiteboard envelope danger exclamation-triangle eye files
  film flag flower folder gear gem gift grid hammer hash hdd headset heart hourglass house image inbox
  info-circle joystick key life-preserver lightbulb link map megaphone mic moon music-note newspaper
  question-circle palette paperclip pause pencil people person pie-chart piggy-bank pin play plug
  power printer puzzle receipt recycle rss scissors server shield shop signpost snow speedometer stack
  star stars stoplights stopwatch sun sunglasses tags telephone terminal thermometer tools trash tree
  trophy truck umbrella sound watch wifi wind wrench
`)

/** The names that mark cards and groups, each of Font Awesome. */
export const indicators = words(`
  anchor asterisk ban bell birthday-cake bolt bomb bug bullhorn check cloud cog exclamation-triangle
  flag flask gift globe heart info-circle leaf life-ring lock magic magnet paw phone plug recycle
  question-circle rocket rss retweet shield shopping-cart star suitcase trophy umbrella unlock wrench
  pie-chart line-chart euro dollar
`)

/**
 * `lock` becomes `fa-lock`. The aliases are spread in the order of these lists, with the
 * handwritten pairs last, so a name that stands twice takes the later class.
 */
const fontAwesome = words(`
  comments road anchor ban birthday-cake bolt bomb flask globe leaf lock magic magnet paw rocket
  retweet unlock trash times
`)
/**
 * `book` becomes `bi-book`. Only names whose class is exactly the prefix plus the name fit here;
 * others, such as `cash` for `bi-cash-coin`, need a pair of their own.
 */
const bootstrap = words(`
  asterisk at bag bicycle book bookmarks box braces bricks broadcast bullseye calculator calendar
  clipboard clock coin compass controller credit-card display earbuds envelope eye files film flag
  folder gem gift hammer hash hdd headset image joystick key life-preserver lightbulb link megaphone
  mic moon newspaper palette paperclip piggy-bank power printer receipt recycle scissors server shop
  snow speedometer stack stars stopwatch sunglasses tags terminal tools truck watch wifi wind wrench
`)
/**
 * `bell` becomes `bi-bell-fill`. The suffix goes to the whole list, so moving a name between this
 * list and the one above changes the class for records that already hold it.
 */
const bootstrapFilled = words(`
  alarm award bar-chart basket bell binoculars brush bucket bug camera cloud cpu droplet
  exclamation-triangle gear heart house inbox info-circle map question-circle pause pencil people
  person pie-chart play plug puzzle rss star stoplights sun telephone tree trophy umbrella
`)

/** Icon names that stand for a class of one of the fonts. */
export const availableIconAliases: Record<string, string> = {
  ...Object.fromEntries(fontAwesome.map((name) => [name, `fa-${name}`])),
  ...Object.fromEntries(bootstrap.map((name) => [name, `bi-${name}`])),
  ...Object.fromEntries(bootstrapFilled.map((name) => [name, `bi-${name}-fill`])),
  bank: 'bi-bank2',
  gant: 'bi-bar-chart-steps',
  battery: 'bi-battery-full',
  text: 'bi-blockquote-left',
  suitcase: 'bi-briefcase-fill',
  buildings: 'bi-building',
  'calendar-check': 'bi-calendar2-check',
  'camera-video': 'bi-camera-reels-fill',
  'shopping-cart': 'bi-cart',
  cash: 'bi-cash-coin',
  check: 'bi-check2',
  checkbox: 'bi-check2-square',
  rain: 'bi-cloud-rain-heavy-fill',
  code: 'bi-code-slash',
  cone: 'bi-cone-striped',
  cup: 'bi-cup-straw',
  bitcoin: 'bi-currency-bitcoin',
  dollar: 'bi-currency-dollar',
  euro: 'bi-currency-euro',
  diargram: 'bi-diagram-3-fill',
  dice: 'bi-dice-6',
  door: 'bi-door-closed',
  whiteboard: 'bi-easel',
  danger: 'bi-exclamation-diamond-fill',
  flower: 'bi-flower1',
  grid: 'bi-grid-3x3-gap-fill',
  'line-chart': 'bi-graph-up',
  hourglass: 'bi-hourglass-split',
  'music-note': 'bi-music-note-beamed',
  pin: 'bi-pin-angle-fill',
  shield: 'bi-shield-shaded',
  signpost: 'bi-signpost-2-fill',
  thermometer: 'bi-thermometer-half',
  sound: 'bi-volume-up-fill',
  'life-ring': 'bi-life-preserver',
  'calendar-check-o': 'bi-calendar2-check',
  dashboard: 'bi-speedometer',
  'check-square-o': 'bi-check2-square',
}

/** The classes that draw an icon, from a name or a class of one of the fonts. */
export function iconClass(icon?: string | null): string {
  // Undefined, null and the empty string all give no class.
  if (!icon) return ''
  // Only own keys count: a plain lookup of `constructor` would find the function that the object
  // inherits, and `startsWith` would then throw.
  const name = Object.hasOwn(availableIconAliases, icon) ? availableIconAliases[icon] : icon
  if (name.startsWith('bi-')) return name
  if (name.startsWith('mvfi-')) return `mvfi ${name}`
  // `lock` arrives as `fa-lock` and gives `fa fa-lock`; a name without an alias, such as `cog`,
  // gets both parts here. The check is case-sensitive, so `FA-user` ends as `fa fa-FA-user`.
  return name.startsWith('fa-') ? `fa ${name}` : `fa fa-${name}`
}
