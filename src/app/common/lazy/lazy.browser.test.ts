import { expect, test, vi } from 'vitest'
import { createApp, defineComponent, h, reactive, shallowRef, type VNode } from 'vue'
import { module, type ComponentName } from '@/app/registry'
import { lazy, NamedComponent } from '.'

function mount(draw: () => VNode) {
  const main = document.body.appendChild(document.createElement('main'))
  createApp({ render: draw }).mount(main)
  return main
}

test('a component is chosen by its name and gets everything else', async () => {
  const load = (tag: string) => () =>
    Promise.resolve({ default: { props: ['cardId'], setup: (props: object) => () => h(tag, { ...props }) } })
  module('test').components({ 'first-panel': load('b'), 'second-panel': load('i') })
  const state = reactive({ name: 'first-panel' as ComponentName, cardId: 7 })
  const main = mount(() => h(NamedComponent, state))
  await vi.waitFor(() => expect(main.innerHTML).toBe('<b cardid="7"></b>'))
  Object.assign(state, { name: 'second-panel', cardId: 8 })
  await vi.waitFor(() => expect(main.innerHTML).toBe('<i cardid="8"></i>'))
})

test('code that fails to arrive says so, and is there at the next try', async () => {
  const Editor = defineComponent((_props, { expose }) => {
    expose({ text: () => 'Typed' })
    return () => h('textarea')
  })
  const loader = vi.fn().mockRejectedValueOnce(new TypeError()).mockResolvedValue({ default: Editor })
  const Lazy = lazy<typeof Editor>(loader)
  const editor = shallowRef<{ text(): string }>()
  const main = mount(() => h(Lazy, { ref: editor }))
  await vi.waitFor(() => expect(main.textContent).toContain('This could not be loaded.'))
  main.querySelector('button')!.click()
  await vi.waitFor(() => expect(main.innerHTML).toBe('<textarea></textarea>'))
  expect(editor.value!.text()).toBe('Typed')
})
