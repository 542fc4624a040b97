/*
 * Renders a message with two slots into a detached paragraph, then checks its text and its real
 * child elements.
 */
import { expect, test } from 'vitest'
import { h, render } from 'vue'
import FilledText from './FilledText'

test('placeholders take what their slots draw, and nothing is read as markup', () => {
  const root = document.createElement('p')
  // The message is split before slots draw, so the `{actor}` inside this string is not filled
  // again, and `<img>` becomes a text node.
  const slots = { actor: () => h('a', 'Ada'), object: () => '<img> {actor}' }
  render(h(FilledText, { text: '{Actor} moved <b>{object} to {target}' }, slots), root)
  expect(root.textContent).toBe('Ada moved <b><img> {actor} to {target}')
  expect([...root.children].map(({ tagName }) => tagName)).toEqual(['A'])
})
