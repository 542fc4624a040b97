/*
 * Imitates the part of Playwright's page that the tests use, on top of the few WebDriver commands
 * behind `ask`. A `Part` holds a list of steps, and each use sends them with the source of `find`
 * into the page, where the elements are looked up anew. Actions wait through `until` for a fitting
 * element, then go through the one `Mouse` or `Keyboard` of the page, which send real input.
 */
import { expect } from '@playwright/test'
import type { Browser } from './browser'
import { find, type Step } from './find'

/**
 * The code points by which WebDriver knows keys that type no character. Others are sent as they
 * are.
 */
const keys: Record<string, string> = {
  Backspace: '\uE003',
  Tab: '\uE004',
  Enter: '\uE007',
  ControlOrMeta: process.platform === 'darwin' ? '\uE03D' : '\uE009',
  Escape: '\uE00C',
}
/**
 * A role that isn't listed becomes an element or an attribute: "button" gives "button,
 * [role=button]".
 */
const elementsOf = (role: string) =>
  ({
    region: 'section',
    separator: 'hr',
    textbox: 'textarea, input:not([type]), input[type=text], [role=textbox]',
  })[role] ?? `${role}, [role=${role}]`

/**
 * A RegExp can't be sent as JSON, so its source and flags are. "Add card..." becomes "Add
 * card\.\.\." in any case of letters; with `exact`, "Close" becomes "^Close$" and case counts.
 */
const asPattern = (wanted: string | RegExp, exact?: boolean): [string, string] => {
  if (typeof wanted !== 'string') return [wanted.source, wanted.flags]
  const literally = wanted.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
  return exact ? [`^${literally}$`, ''] : [literally, 'i']
}

class Keyboard {
  constructor(private readonly ask: Browser['ask']) {}

  async type(text: string): Promise<void> {
    // Each character is a stroke of its own, released before the next goes down.
    await this.send([...text].map((key) => [key]))
  }

  async press(shortcut: string): Promise<void> {
    // A single stroke: "Control+Enter" holds both keys, and `send` lets them go in reverse order.
    await this.send([shortcut.split('+').map((key) => keys[key] ?? key)])
  }

  private send(strokes: string[][]): Promise<unknown> {
    const actions = strokes.flatMap((held) => [
      ...held.map((value) => ({ type: 'keyDown', value })),
      ...held.toReversed().map((value) => ({ type: 'keyUp', value })),
    ])
    return this.ask('/actions', { actions: [{ type: 'key', id: 'keyboard', actions }] })
  }
}

const press = { type: 'pointerDown', button: 0 }
const release = { type: 'pointerUp', button: 0 }

class Mouse {
  /**
   * Where the last movement ended, as the browser isn't asked for it. It is right as long as the
   * pointer is moved through `way` alone.
   */
  private at = [0, 0]

  constructor(private readonly ask: Browser['ask']) {}

  down = () => this.send(press)
  up = () => this.send(release)
  move = (x: number, y: number, { steps = 1 } = {}) => this.send(...this.way(x, y, steps))
  /** In one go, before anything can move. */
  click = (x: number, y: number) => this.send(...this.way(x, y, 1), press, release)

  private way(x: number, y: number, steps: number): object[] {
    const [fromX, fromY] = this.at
    this.at = [x, y]
    // From 0 to 100 in 4 steps gives 25, 50, 75 and 100: the last one lands on the target.
    return Array.from({ length: steps }, (_, step) => ({
      type: 'pointerMove',
      x: Math.round(fromX + ((x - fromX) * (step + 1)) / steps),
      y: Math.round(fromY + ((y - fromY) * (step + 1)) / steps),
    }))
  }

  private async send(...actions: object[]): Promise<void> {
    await this.ask('/actions', { actions: [{ type: 'pointer', id: 'mouse', actions }] })
  }
}

interface Named {
  name?: string | RegExp
  exact?: boolean
}

interface TypedFile {
  name: string
  mimeType: string
  buffer: Buffer
}

/** What Playwright calls a locator. */
class Part {
  /**
   * Steps aren't changed after this: `next` makes a new part with a longer list, so one part can
   * be the start of many.
   */
  constructor(
    private readonly owner: DrivenPage,
    private readonly steps: Step[] = [],
  ) {}

  page = () => this.owner
  locator = (css: string) => this.next({ css })
  getByText = (text: string | RegExp, { exact }: Named = {}) =>
    this.next({ css: '*', text: asPattern(text, exact), visible: true })
  getByRole = (role: string, { name, exact }: Named = {}) =>
    this.next({
      css: elementsOf(role),
      named: name === undefined ? undefined : asPattern(name, exact),
      visible: true,
    })
  filter = ({ has, visible }: { has?: Part; visible?: true }) => this.next({ has: has?.steps, visible })
  first = () => this.next({ at: 0 })
  last = () => this.next({ at: -1 })

  count = () => this.read((found) => found.length)
  textContent = () => this.read(([element]) => element?.textContent ?? null)

  /**
   * Looks once without waiting, and gives undefined if nothing is found.
   */
  async boundingBox() {
    return this.read(([element]) => element?.getBoundingClientRect().toJSON() as DOMRect | undefined)
  }

  async waitFor({ state = 'visible' } = {}): Promise<void> {
    // The state is passed along because the function runs in the page, where the variables out
    // here don't exist.
    await this.until(
      ([element], state) => element && (state === 'attached' || element.checkVisibility()),
      state,
    )
  }

  /** The middle, as soon as it rests and nothing lies above it. */
  private spot() {
    // Each empty return means "not yet", and `until` asks again.
    return this.until(async ([element]) => {
      if (!element || element.matches(':disabled')) return
      const before = element.getBoundingClientRect()
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
      const { x, y, width, height } = element.getBoundingClientRect()
      // Compared over two frames: an element that has moved, or has no width, isn't ready.
      if (x !== before.x || y !== before.y || !width) return
      const middle = [x + width / 2, y + height / 2] as const
      // A box at 40 that is 100 wide has its middle at 90. What lies there must be the element or
      // something inside it; if not, it is scrolled to the centre and measured again on the next
      // try.
      if (element.contains(document.elementFromPoint(...middle))) return middle
      element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    })
  }

  async hover(): Promise<void> {
    await this.owner.mouse.move(...(await this.spot()))
  }

  async click(): Promise<void> {
    await this.owner.mouse.click(...(await this.spot()))
  }

  async setFiles({ name, mimeType, buffer }: TypedFile): Promise<void> {
    // Doesn't wait for visibility, since such an input is often hidden. The content travels as
    // text.
    await this.read(
      ([element], [text, name, type]) => {
        const held = new DataTransfer()
        held.items.add(new File([text], name, { type }))
        ;(element as HTMLInputElement).files = held.files
        // Setting `files` from a script raises no event, so the page is told here.
        element.dispatchEvent(new Event('change'))
      },
      [buffer.toString(), name, mimeType],
    )
  }

  async fill(text: string): Promise<void> {
    // Selects what is there, so that the text typed next replaces it.
    await this.until(([element]) => {
      if (!(element instanceof HTMLElement) || !element.checkVisibility()) return false
      element.focus()
      // Inputs and text areas select themselves; other editable elements need the selection of the
      // document.
      if ('select' in element) (element as HTMLInputElement).select()
      else getSelection()!.selectAllChildren(element)
      return true
    })
    // With nothing to type, the old text would stay; Backspace removes the selection.
    if (text) await this.owner.keyboard.type(text)
    else await this.owner.keyboard.press('Backspace')
  }

  async press(shortcut: string): Promise<void> {
    await this.until(([element]) => {
      ;(element as HTMLElement | undefined)?.focus()
      return Boolean(element)
    })
    await this.owner.keyboard.press(shortcut)
  }

  private next = (step: Step) => new Part(this.owner, [...this.steps, step])

  /**
   * `look` and `find` are sent as source, so they may use just their arguments and what the page
   * has. In brackets `find` keeps its own name, which its call to itself for `has` needs.
   */
  private read<Answer, Given>(look: (found: Element[], given: Given) => Answer, given?: Given) {
    return this.owner.run<Awaited<Answer>>(
      `(${String(look)})((${String(find)})(arguments[0]), arguments[1])`,
      [this.steps, given],
    )
  }

  /** The first answer that isn't empty. */
  private async until<Answer, Given>(look: (found: Element[], given: Given) => Answer, given?: Given) {
    // Kept out here because `poll` checks the answer but doesn't hand it back.
    let answer: Awaited<Answer> | undefined
    // Tries again after 20, 50 and then every 100 milliseconds. Since 0, false and an empty text
    // count as no answer, `look` has to return something else when it is done.
    await expect
      .poll(async () => (answer = await this.read(look, given)), {
        message: JSON.stringify(this.steps),
        intervals: [20, 50, 100],
        // Three of these browsers load a page slowly on a busy machine.
        timeout: 120_000,
      })
      .toBeTruthy()
    return answer as NonNullable<Awaited<Answer>>
  }
}

/** As much of Playwright's page as the road needs. */
export class DrivenPage {
  readonly keyboard: Keyboard
  readonly mouse: Mouse
  private readonly root = new Part(this)
  /**
   * These can be taken off the root because they are arrow functions, which keep their part.
   */
  readonly locator = this.root.locator
  readonly getByRole = this.root.getByRole
  readonly getByText = this.root.getByText

  constructor(
    private readonly ask: Browser['ask'],
    private readonly url: string,
    readonly request: unknown,
  ) {
    this.keyboard = new Keyboard(ask)
    this.mouse = new Mouse(ask)
  }

  /** The system's window for files cannot be driven: they are laid into the input that opens it. */
  async waitForEvent(_event: 'filechooser'): Promise<Part> {
    return Promise.resolve(this.locator('input[type=file]').last())
  }

  async goto(path: string): Promise<void> {
    await this.ask('/url', { url: new URL(path, this.url).href })
  }

  async reload(): Promise<void> {
    await this.ask('/refresh', {})
  }

  evaluate<Answer, Given>(act: (given: Given) => Answer, given?: Given) {
    return this.run<Awaited<Answer>>(`(${String(act)})(...arguments)`, [given])
  }

  /** These browsers run nothing before a page does. An empty one of the origin leaves the same behind. */
  async addInitScript<Given>(act: (given: Given) => void, given: Given) {
    await this.goto('/static/popup-callback.html')
    await this.evaluate(act, given)
    // Nothing was registered, so there is nothing to take back.
    return { dispose: () => {} }
  }

  run<Answer>(script: string, args: unknown[]): Promise<Answer> {
    // WebDriver runs this as the body of a function, hence `return` and `arguments`. It also waits
    // for a promise, which lets `spot` be async.
    return this.ask('/execute/sync', { script: `return ${script}`, args })
  }
}
