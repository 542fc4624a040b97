/*
 * Presses real keys while `followTyping` listens and checks what still reaches buttons, cards,
 * dialogs and fields. `typeFast` holds the clock still, so that the machine's own slowness never
 * looks like a pause. The module remembers the last typing from one test to the next, and calling
 * `followTyping` again adds no second listener.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTask } from '@/store/nextTask'
import { AlertDialogs } from '../alerts/swalService'
import { followTyping } from './typing'

/** Without a pause between the keys, however busy the machine is; after one of so many milliseconds. */
async function typeFast(keys: string, after = 0): Promise<void> {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + after)
  await userEvent.keyboard(keys)
  clock.mockRestore()
}

test('the end of a word presses nothing, and answers no question that a letter has opened', async () => {
  followTyping()
  const [press, archive] = [vi.fn(), vi.fn()]
  document.body.innerHTML = '<button>Save</button><article tabindex="0"></article>'
  const [button, card] = document.body.querySelectorAll<HTMLElement>('button, article')
  button.onclick = press
  button.focus()
  await typeFast('not now{Enter}')
  expect(press).not.toHaveBeenCalled()
  // The arrow ends the sentence, so this Enter presses although no time has passed.
  await typeFast('x{ArrowDown}{Enter}')
  expect(press).toHaveBeenCalledOnce()
  await typeFast('x')
  // Both offsets count from about the time of the x. At 700 of 1000 ms Enter is swallowed without
  // renewing the pause, so at 1100 it presses; had it been renewed, keys would be swallowed until
  // 1700.
  await typeFast('{Enter}', 700)
  await typeFast('{Enter}', 1100)
  expect(press).toHaveBeenCalledTimes(2)

  card.onkeydown = (event) => {
    event.preventDefault()
    void new AlertDialogs().confirm(archive)
  }
  card.focus()
  // The card prevents the letter's default, so `note` doesn't swallow the space.
  await typeFast('e ')
  await nextTask()
  expect(archive).not.toHaveBeenCalled()
  await typeFast('{Enter}')
  await expect.poll(() => archive.mock.calls).toHaveLength(1)
})

test('fields that others bring take whole words', async () => {
  followTyping()
  document.body.innerHTML = '<p contenteditable></p><div></div>'
  const [text, host] = document.body.querySelectorAll<HTMLElement>('p, div')
  const field = host.attachShadow({ mode: 'open' }).appendChild(document.createElement('input'))
  text.focus()
  await typeFast('one')
  field.focus()
  // At the window the target is the host, and only the composed path leads to the input. Judged by
  // the host, the field would get no more than the t.
  await typeFast('two')
  expect([text.textContent, field.value]).toEqual(['one', 'two'])
})

test('a report waits for the end of a word, and what is typed on does not answer it', async () => {
  followTyping()
  document.body.innerHTML = '<input>'
  const field = page.getByRole('textbox')
  const report = page.getByRole('alertdialog')
  const refuse = () => void new AlertDialogs().error('Refused')
  await field.click()
  field.element().addEventListener('input', refuse, { once: true })
  await typeFast('One word{Enter}')
  await expect.element(field).toHaveValue('One word')

  await expect.element(report).toHaveTextContent('Refused')
  await typeFast('next one{Enter}')
  await expect.element(report).toHaveTextContent('Refused')
  // As long as `typingPause`, in real time.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await userEvent.keyboard('{Enter}')
  await expect.element(report).not.toBeInTheDocument()
})
