/*
 * Mounts the embed with different addresses and checks which element comes out.
 */
import { expect, test } from 'vitest'
import { createApp, h } from 'vue'
import { MediaEmbed } from '.'

test('a short video plays like a picture, and nothing but media is shown', () => {
  const shown = (src: string) => {
    const main = document.createElement('main')
    createApp(() => h(MediaEmbed, { src })).mount(main)
    // Mounting renders at once, so the element is there without waiting or attaching `main` to the
    // page.
    return main.firstElementChild!
  }
  expect(shown('https://e.org/a.gif')).toMatchObject({ tagName: 'IMG', src: 'https://e.org/a.gif' })
  const video = shown('https://e.org/a.mp4')
  expect(video).toMatchObject({ tagName: 'VIDEO', autoplay: true, loop: true, muted: true })
  expect(video.firstElementChild).toMatchObject({ src: 'https://e.org/a.mp4', type: 'video/mp4' })
  // Asks for the attribute, as the `src` property of a media element is a string even without one.
  expect(shown('javascript:alert(1)').hasAttribute('src')).toBe(false)
})
