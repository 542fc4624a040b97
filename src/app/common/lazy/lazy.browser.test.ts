/*
 * Mounts lazy components with loaders that succeed or fail on demand, and follows them from
 * placeholder or failure message to the real component. Lazy components register for `prefetch` as
 * soon as they are made, so those of earlier tests are still on its list in the last one.
 */
import { expect, test, vi } from 'vitest'
import { createApp, defineComponent, h, shallowRef, type VNode } from 'vue'
import { lazy } from '.'
import { prefetch } from './prefetch'

function mount(draw: () => VNode) {
  const main = document.body.appendChild(document.createElement('main'))
  createApp({ render: draw }).mount(main)
  return main
}

test('what the host shows in its place gives way to the component, which gets everything else', async () => {
  const Panel = { props: ['cardId'], setup: (props: object) => () => h('b', { ...props }) }
  const Lazy = lazy(() => Promise.resolve({ default: Panel }))
  const main = mount(() => h(Lazy, { cardId: 7 }, { placeholder: () => 'Soon' }))
  expect(main.textContent).toBe('Soon')
  await vi.waitFor(() => expect(main.innerHTML).toBe('<b cardid="7"></b>'))
})

test('code that fails to arrive says so, and is there at the next try', async () => {
  const Editor = defineComponent((_props, { expose }) => {
    expose({ text: () => 'Typed' })
    return () => h('textarea')
  })
  // A failed load leaves nothing remembered, so the button makes `lazy` call the loader a second
  // time.
  const loader = vi.fn().mockRejectedValueOnce(new TypeError()).mockResolvedValue({ default: Editor })
  const Lazy = lazy<typeof Editor>(loader)
  const editor = shallowRef<{ text(): string }>()
  const main = mount(() => h(Lazy, { ref: editor }))
  await vi.waitFor(() => expect(main.textContent).toContain('This could not be loaded.'))
  main.querySelector('button')!.click()
  await vi.waitFor(() => expect(main.innerHTML).toBe('<textarea></textarea>'))
  // The ref belongs to the lazy wrapper, which looks up `text` in the loaded editor.
  expect(editor.value!.text()).toBe('Typed')
})

test('what nobody has opened yet is fetched for times without a connection, once', async () => {
  const loader = vi
    .fn()
    .mockRejectedValueOnce(new TypeError())
    .mockResolvedValue({ default: () => 'Here' })
  const Lazy = lazy(loader)
  // The awaits run one after another. The first run meets the failure, the second tries again
  // since failures are forgotten between runs, and the third finds nothing left to fetch: two
  // calls in all.
  expect([await prefetch(), await prefetch(), await prefetch()]).toEqual([false, true, true])
  expect(loader).toHaveBeenCalledTimes(2)
  const main = mount(() => h(Lazy))
  await vi.waitFor(() => expect(main.textContent).toBe('Here'))
})
