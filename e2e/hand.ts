/*
 * Lets a gesture be written once and played by Playwright's mouse or by touch events, which go
 * through a DevTools session and so need Chromium.
 */
import type { Page } from '@playwright/test'

export type Point = [x: number, y: number]

/** What a mouse and a finger do alike. */
export interface Hand {
  press: (...at: Point) => Promise<unknown>
  move: (...to: Point) => Promise<unknown>
  letGo: () => Promise<unknown>
}

export const mouseOn = ({ mouse }: Page): Hand => ({
  async press(x, y) {
    // `mouse.down` takes no position and presses wherever the pointer is, so the move comes first.
    await mouse.move(x, y)
    await mouse.down()
  },
  move: (x, y) => mouse.move(x, y),
  letGo: () => mouse.up(),
})

export async function fingerOn(page: Page): Promise<Hand> {
  const client = await page.context().newCDPSession(page)
  // `touchEnd` is sent without points, because no finger is left on the screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: Point[]) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y]) => ({ x, y })) })
  return {
    press: (...at) => touch('touchStart', at),
    move: (...to) => touch('touchMove', to),
    letGo: () => touch('touchEnd'),
  }
}
