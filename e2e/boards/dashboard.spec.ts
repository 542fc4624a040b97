/*
 * Builds dashboards from widgets and checks both what they show and what is stored of them. The
 * views are created through `askAs`, which saves the way through the menus and gives the id for
 * the address. The second test is one story: a widget is deleted, one added, one moved and one
 * expanded, and all of this stays an unsaved change of the open view until it is written over the
 * stored one at the end.
 */
import type { Project, View } from '../../src/services/records'
import { expect, test } from '../fixture'

test('ready-made dashboards name the context and the log category that their charts need', async ({
  page,
  signInAs,
  askAs,
}) => {
  const { id } = await askAs<Project>('ada', 'GET /projects/spring-launch')
  // Without any widgets, such a view offers the ready-made dashboards that the test then chooses
  // from.
  const add = (name: string) => askAs<View>('ada', 'POST /views', { project_id: id, name, mode: 'report' })
  const [work, logs] = [await add('Work'), await add('Logs')]
  await signInAs('ada', `/p/spring-launch?view=${work.id}`)
  await page.getByRole('button', { name: 'Workload' }).click()
  await expect(page.getByRole('table', { name: 'Time between groups' })).toContainText('In review')

  await page.goto(`/#/p/spring-launch?view=${logs.id}`)
  await page.getByRole('button', { name: 'Time spent logs' }).click()
  await expect(page.getByRole('region', { name: 'Amount logged per user' })).toContainText('Chiara Conti')
})

test('a dashboard is filled, arranged and saved; a widget that fails leaves the others alone', async ({
  page,
  signInAs,
  askAs,
}) => {
  const { id } = await askAs<Project>('ada', 'GET /projects/spring-launch')
  // Four columns wide, so widgets at `x` 0 and 4 stand side by side.
  const widget = (title: string, query: string, x: number) => ({
    title,
    chart: 'query',
    options: { query },
    position: { x, y: 0, width: 4, height: 2 },
  })
  const view = await askAs<View>('ada', 'POST /views', {
    project_id: id,
    name: 'Figures',
    mode: 'report',
    mode_options: {
      widgets: [widget('Broken', '1 / 0', 0), widget('Left', 'query(state!=done, count())', 4)],
    },
  })
  await signInAs('ada', `/p/spring-launch?view=${view.id}`)
  const box = (name: string) => page.locator('.report').getByRole('region', { name, exact: true })
  const dialog = page.getByRole('dialog')
  const save = page.locator('.board-top').getByTitle('Unsaved view')
  await expect(box('Broken')).toContainText('Division by zero')
  // Title and number with nothing between or after them: an error message in this widget would not
  // match.
  await expect(box('Left')).toHaveText(/^Left\d+$/)
  // The baseline for later: merely opening a dashboard, even one with a failing widget, must not
  // count as a change.
  await expect(save).toBeHidden()

  await box('Broken').getByRole('button', { name: 'Widget settings' }).click()
  await dialog.getByRole('button', { name: 'Delete' }).click()
  await expect(box('Broken')).toBeHidden()

  await page.getByRole('button', { name: 'Add chart' }).click()
  await dialog.getByText('Cards', { exact: true }).click()
  // In this order, as the choice of an exact date belongs to the filter opened by the first click.
  for (const name of ['Due date', 'Exact date'])
    await dialog.getByText(name, { exact: true }).filter({ visible: true }).click()
  const nextMonth = dialog.getByRole('button', { name: 'Next month' }).filter({ visible: true })
  await nextMonth.scrollIntoViewIfNeeded()
  // Scrolling can bring the button wholly into view only if no edge of the dialog cuts the
  // calendar off.
  await expect(nextMonth).toBeInViewport({ ratio: 1 })
  await dialog.getByText('Overdue cards', { exact: true }).click()
  await expect(dialog.getByText('Order 400 sample boxes')).toBeVisible()
  await dialog.getByRole('textbox', { name: 'Title' }).fill('Late')
  await dialog.getByRole('button', { name: 'Add', exact: true }).click()
  await expect(box('Late')).toContainText('Order 400 sample boxes')
  // The other card must be missing, or else a filter that lets everything through would pass.
  await expect(box('Late')).not.toContainText('Compare three couriers')

  await box('Left')
    .getByRole('heading')
    .hover({ position: { x: 5, y: 5 } })
  const { x, y, width } = (await box('Left').boundingBox())!
  await page.mouse.down()
  // From column 4, 1.4 widths of four columns are about 5.6 columns. The stored position expected
  // at the end is 8.
  await page.mouse.move(x + 1.4 * width, y + 20, { steps: 8 })
  await page.mouse.up()

  await box('Late').getByRole('button', { name: 'Expand' }).click()
  await expect(box('Left')).toBeHidden()
  await expect(box('Late').getByRole('button', { name: 'Expand', pressed: true })).toBeFocused()
  // Goes to the button that still has the focus and folds the widget again, which is why
  // `expanded` is false in the end.
  await page.keyboard.press('Enter')
  await expect(box('Left')).toBeVisible()

  // The cards of a figure show beside the dashboard, whose changes wait for a step back.
  await box('Left').getByRole('link').click()
  await expect(page.locator('.report')).toBeHidden()
  await expect(page.getByText('Order 400 sample boxes')).toBeVisible()
  await page.goBack()
  await expect(box('Left')).toBeVisible()
  // The deleted, added and moved widgets are still unsaved here, although the dashboard was left
  // in between.
  await save.click()
  await page.locator('.drop').getByText('Overwrite Figures').click()
  await expect
    .poll(async () => (await askAs<View>('ada', `GET /views/${view.id}`)).mode_options.widgets)
    .toMatchObject([
      { title: 'Left', position: { x: 8, y: 0, width: 4, height: 2 } },
      { title: 'Late', chart: 'cards', expanded: false, position: { width: 6, height: 5 } },
    ])
})
