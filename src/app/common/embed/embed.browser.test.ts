import { expect, test, vi } from 'vitest'
import { createApp, h, reactive } from 'vue'
import { module } from '@/app/registry'
import { MediaEmbed, NamedComponent } from '.'

test('a component is chosen by its name and gets everything else', async () => {
  const load = (tag: string) => () => {
    const component = { props: ['cardId'], setup: (props: object) => () => h(tag, { ...props }) }
    return Promise.resolve({ __esModule: true, default: component })
  }
  module('test').component('first-panel', load('b')).component('second-panel', load('i'))
  const state = reactive({ name: 'first-panel', cardId: 7 })
  const main = document.body.appendChild(document.createElement('main'))
  createApp(() => h(NamedComponent, state)).mount(main)
  await vi.waitFor(() => expect(main.innerHTML).toBe('<b cardid="7"></b>'))
  Object.assign(state, { name: 'second-panel', cardId: 8 })
  await vi.waitFor(() => expect(main.innerHTML).toBe('<i cardid="8"></i>'))
})

test('a short video plays like a picture, and nothing but media is shown', () => {
  const shown = (src: string) => {
    const main = document.createElement('main')
    createApp(() => h(MediaEmbed, { src })).mount(main)
    return main.firstElementChild!
  }
  expect(shown('https://e.org/a.gif')).toMatchObject({ tagName: 'IMG', src: 'https://e.org/a.gif' })
  const video = shown('https://e.org/a.mp4')
  expect(video).toMatchObject({ tagName: 'VIDEO', autoplay: true, loop: true, muted: true })
  expect(video.firstElementChild).toMatchObject({ src: 'https://e.org/a.mp4', type: 'video/mp4' })
  expect(shown('javascript:alert(1)').hasAttribute('src')).toBe(false)
})
