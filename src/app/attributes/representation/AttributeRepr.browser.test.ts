/*
 * Mounts the representation of fields in a real browser page and checks what the user would see
 * and what clicks do. The tests share one page element: `show` mounts a component there and leaves
 * its `unmount` for the hook that runs after each test. The last test needs no drawing and asks
 * the `attributeRepr` service directly.
 */
import { createApp, h, nextTick } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { touch } from '@/app/live'
import '@/app/common'
import '@/app/common/withCards'
import '@/app/main'
import { services } from '@/app/registry'
import type { Attribute, FieldValue } from '@/services/records'
import { AttributeGroup } from '../AttributeGroup'
import '..'
import AttributeTable from './AttributeTable.vue'
import AttributeRepr from './AttributeRepr.vue'

/**
 * Rendered as markup, this would leave traces to look for: a changed page title and an additional
 * style element. The leading quote and bracket would end an attribute first.
 */
const hostile = `"><img src=x onerror="document.title='taken'"><style>*{display:none}`
/**
 * The name is the same markup, so labels and tooltips made from field names are tested as well.
 */
const field = (id: number, type: string, options = {}) => ({ id, name: hostile, type, options }) as Attribute
const entry = (id: number, value: unknown) => ({ id, value }) as FieldValue

const page = document.createElement('div')
document.body.append(page)
let unmount = () => {}
function show(component: object, props: object) {
  const app = createApp(() => h(component, props))
  app.mount(page)
  unmount = () => app.unmount()
}
afterEach(() => {
  unmount()
  vi.restoreAllMocks()
})

it('shows what others wrote as text, whatever it holds', async () => {
  const values: [string, unknown][] = [
    ['text', `${hostile} [#ff0000]`],
    ['labels', [[hostile, 'red;} * {display:none']]],
    ['choice', [[hostile, hostile]]],
    ['members', [{ id: 1, username: hostile, display_name: hostile, avatar: '/a"onerror="x' }]],
    ['relationships', [{ id: 1, title: hostile }]],
    ['formula', hostile],
    ['content', hostile],
    ['unheard-of', hostile],
  ]
  // Ids start at 1 and follow the order of `values`, so each field finds its entry.
  const fields = values.map(([type], id) => field(id + 1, type))
  const obj = { attributes: values.map(([, value], id) => entry(id + 1, value)) }
  show(AttributeTable, { obj, attributeGroup: new AttributeGroup(fields) })
  const content = () => page.querySelector('.attribute-repr-content p')?.textContent.trim()
  await expect.poll(content).toBe(hostile)
  // An image fails to load only after a while; the wait gives its handler time to run before the
  // title is checked.
  await new Promise((resolve) => setTimeout(resolve, 50))

  expect(document.title).not.toBe('taken')
  expect(page.querySelectorAll('style, script, [onerror]')).toHaveLength(0)
  // Five of the eight: members show as pictures, long content is drawn by its own component, and
  // the unknown type gives no widgets.
  expect([...page.querySelectorAll('.attribute-repr-text')].map(({ textContent }) => textContent)).toEqual(
    Array(5).fill(hostile),
  )
  // The colour in brackets became the background and left the text. The label's colour is not a
  // valid one, so no style is written at all.
  const [text, label] = page.querySelectorAll<HTMLElement>('.attribute-repr-widget')
  expect([text.style.backgroundColor, text.style.color, label.getAttribute('style')]).toEqual([
    'rgb(255, 0, 0)',
    'rgb(0, 0, 0)',
    null,
  ])
})

it('opens links, the safe ones, and the editor beside them', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const openEditor = vi.fn()
  const link = field(1, 'url')
  const attributeGroup = Object.assign(new AttributeGroup([link]), { openEditor })
  const obj = { attributes: [entry(1, ['Site', 'https://site.test/'])] }
  show(AttributeRepr, { attributeGroup, attribute: link, obj, editable: true })
  const click = (selector: string) => page.querySelector<HTMLElement>(selector)!.click()

  // The click on the link must not reach the editor, although the field is editable.
  click('.clickable')
  expect([open.mock.calls, openEditor.mock.calls]).toEqual([
    [['https://site.test/', '_blank', 'noopener,noreferrer']],
    [],
  ])
  obj.attributes[0].value = 'site.test:8080/a'
  // The object is changed in place, so `touch` has to announce it before the next tick can show
  // the new value.
  touch(obj)
  await nextTick()
  click('.clickable')
  // An address without a scheme gets https, and its port is kept.
  expect(open.mock.lastCall?.[0]).toBe('https://site.test:8080/a')
  obj.attributes[0].value = ['Site', 'javascript:alert(1)']
  touch(obj)
  await nextTick()
  click('.clickable')
  // Still two: the third click, on a script address, opened nothing.
  expect(open).toHaveBeenCalledTimes(2)
  click('.attribute-repr')
  // Called once in all, by the click beside the link.
  expect(openEditor).toHaveBeenCalledOnce()
})

it('tells a zero beside the name of its field', () => {
  show(AttributeTable, {
    obj: { attributes: [entry(1, 0)] },
    attributeGroup: new AttributeGroup([field(1, 'number')]),
  })
  // The cell must show the zero, although `filter` drops one unless `withZero` is set.
  expect(page.querySelector('td')?.textContent).toBe('0')
})

it('joins the widgets of several fields', () => {
  const { attributeRepr } = services
  const person = (id: number) => ({ id, username: `u${id}`, avatar: `https://files.test/${id}` })
  const values: [string, unknown][] = [
    ['text', 'First'],
    ['files', [{}, {}]],
    ['members', [person(1), person(2)]],
    ['files', [{}, {}, {}]],
    ['members', [person(1)]],
    ['number', 0],
    ['text', '  '],
  ]
  const fields = new AttributeGroup(values.map(([type], id) => field(id + 1, type)))
  const widgets = attributeRepr.getWidgets(fields, {
    attributes: values.map(([, value], id) => entry(id + 1, value)),
  })
  // Two and three files add up to 5, and the person named twice appears once. Joined widgets come
  // before "First"; the zero and the blank text are gone.
  expect(attributeRepr.filter(attributeRepr.aggregate(widgets)).map(({ value }) => value)).toEqual([
    5,
    'https://files.test/1',
    'https://files.test/2',
    'First',
  ])
})
