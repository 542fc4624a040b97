import type { Page, Request } from '@playwright/test'
import { type AskAs, expect } from '../fixture'
import type { Opening, Place } from './places'

/** Gives a function that waits until nothing is being fetched, waited for or moved. */
function watchRest(page: Page): () => Promise<void> {
  const pending = new Set<Request>()
  page.on('request', (call) => /fetch|script/.test(call.resourceType()) && pending.add(call))
  page.on('requestfinished', (call) => pending.delete(call))
  page.on('requestfailed', (call) => pending.delete(call))
  const isStill = () =>
    page.evaluate(async () => {
      await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))
      // With reduced motion a spinner stands still.
      if (document.querySelector('.spinner')) return false
      return document.getAnimations().every(({ playState }) => playState !== 'running')
    })
  const patience = { intervals: [50], timeout: 20_000 }
  return () => expect.poll(async () => (await isStill()) && !pending.size, patience).toBe(true)
}

const layers = (page: Page) => page.locator('.drop:visible, .modal-window:visible')

/** Presses one button after the other, each in the dialog or menu that is on top by then. */
async function open(page: Page, buttons: Opening, rest: () => Promise<void>): Promise<void> {
  for (const name of buttons) {
    const top = (await layers(page).count()) ? layers(page).last() : page
    const button = top.getByRole('button', { name, exact: true }).first()
    await ((await page.evaluate(() => navigator.maxTouchPoints)) ? button.tap() : button.click())
    // A menu shows once its entries have come to rest.
    await page.waitForTimeout(200)
    await rest()
  }
}

interface Walk {
  places: Place[]
  askAs: AskAs
  look: (name: string) => Promise<void>
}

/** Goes from place to place, and has each looked at once it has come to rest. */
export async function walk(page: Page, { places, askAs, look }: Walk): Promise<void> {
  const rest = watchRest(page)
  for (const { name, route, shows, panels, opens = [] } of places) {
    await page.goto(`/#${typeof route === 'string' ? route : await route(askAs)}`)
    await rest()
    await expect(page.locator(shows).first(), name).toBeVisible()
    await rest()

    if (panels) {
      await expect(page.locator(panels).first(), name).toBeAttached()
      for (const entry of await page.locator(panels).all()) {
        // On a phone the menu may be out of sight.
        await entry.dispatchEvent('click')
        await rest()
        await expect(entry).toHaveAttribute('aria-current', /page|true/)
        await look(`${name}: ${(await entry.textContent())?.trim()}`)
      }
    } else await look(name)

    const ownLayers = await layers(page).count()
    for (const buttons of opens) {
      await open(page, buttons, rest)
      await look(`${name}: ${buttons.join(' > ')}`)
      while ((await layers(page).count()) > ownLayers) {
        await page.keyboard.press('Escape')
        await rest()
      }
    }
  }
}
