/*
 * Declares each tour twice, at a desk and on a phone, and checks every stop that `walk` reports
 * for barriers, failure messages and dialogs without a title. The expectations are soft, so one
 * bad stop doesn't hide the later ones.
 */
import { barriers } from '../barriers'
import { expect, test } from '../fixture'
import { desk, phone } from '../site'
import { tours } from './places'
import { walk } from './walk'

const failures = '[role=alertdialog], .load-failure'

for (const [where, device] of Object.entries({ 'at a desk': desk, 'on a phone': phone })) {
  test.describe(where, () => {
    test.use({ ...device, actionTimeout: 20_000, contextOptions: { reducedMotion: 'reduce' } })

    for (const [title, { person, places }] of Object.entries(tours)) {
      test(`no error and no barrier in ${title}`, async ({ page, signInAs, askAs }) => {
        if (person) await signInAs(person)
        // The spread lets `phone` replace `panels` or `opens`. An explicit `panels: undefined`
        // removes the panels, while a place without `phone` stays as it is.
        await walk(page, {
          places: device === phone ? places.map((place) => ({ ...place, ...place.phone })) : places,
          askAs,
          async look(name) {
            expect.soft(await barriers(page), name).toEqual([])
            expect.soft(await page.locator(failures).allTextContents(), name).toEqual([])
            // A dialog without a title keeps this name, which would satisfy axe-core.
            expect.soft(await page.getByRole('dialog', { name: 'Loading...' }).count(), name).toBe(0)
          },
        })
      })
    }
  })
}
