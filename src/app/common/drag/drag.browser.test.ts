/*
 * Carries items between two mounted lists with synthetic pointer events and reads the outcome from
 * the order of the items. `mount` draws the columns with Vue and registers them as lists whose
 * `apply` writes back into the refs that the drawing reads. `drag` presses and moves but doesn't
 * let go, so a test decides itself how the gesture ends: by a release, by Escape or by a message.
 * `app` and `ends` keep only what the last `mount` made, for the clean-up, so a test mounts once.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef, withDirectives, type App, type ShallowRef } from 'vue'
import '@/styles/tokens.css'
import { registerList, vDragItem, type DragList, type DragOptions } from '.'
import { lists } from './lists'

let app: App
let ends: (() => void)[] = []

/** Two lists side by side, of items 40 px high. */
function mount(
  options: Partial<DragOptions<string, number>> = {},
  isBusy = () => false,
): ShallowRef<string[]>[] {
  const columns = [shallowRef(['a', 'b', 'c', 'd']), shallowRef(['x', 'y'])]
  // The lists start at x 0 and 200, so x 50 hits the first and x 250 the second. An item at index
  // i covers y 40i to 40i + 40; below the last one, down to 400, there is only drop zone.
  const style = (left: number) => `position: fixed; top: 0; left: ${left}px; width: 100px; height: 400px`
  const host = document.body.appendChild(document.createElement('div'))
  app = createApp(() =>
    columns.map((column, index) =>
      h('div', { class: 'list', style: style(index * 200) }, [
        h(
          'div',
          column.value.map((item) =>
            withDirectives(
              h('button', { key: item, style: 'display: block; height: 40px; width: 100px' }, item),
              [[vDragItem, item]],
            ),
          ),
        ),
      ]),
    ),
  )
  app.mount(host)
  ends = [...host.querySelectorAll<HTMLElement>('.list')].map((element, index) =>
    registerList<string, number>({
      element,
      container: element.firstElementChild as HTMLElement,
      owner: index,
      items: () => columns[index].value,
      apply: (items) => (columns[index].value = items),
      options: { group: 'test', ...options },
      isBusy,
    }),
  )
  return columns
}

afterEach(() => {
  // The lists are ended while their elements are still in the page. Clearing the body last also
  // takes away the areas and messages that tests have added.
  ends.forEach((end) => end())
  app.unmount()
  document.body.replaceChildren()
})

/**
 * The timer is set inside the frame, so this resolves only after all callbacks of that frame have
 * run, whichever was requested first.
 */
const frame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function pointer(type: string, x: number, y: number, more: PointerEventInit = {}): Promise<void> {
  const under = document.elementFromPoint(x, y) ?? document.body
  // `mayLift` wants a primary pointer and button 0, which is the default here. The id has to stay
  // the same from press to release, as moves of other pointers are ignored, and the events must
  // bubble to reach the listeners on the list and the window.
  const init = {
    clientX: x,
    clientY: y,
    bubbles: true,
    cancelable: true,
    isPrimary: true,
    pointerId: 1,
    ...more,
  }
  under.dispatchEvent(new PointerEvent(type, init))
  await frame()
}

type Place = readonly [number, number]

async function drag(from: Place, to: Place, more: PointerEventInit = {}): Promise<void> {
  await pointer('pointerdown', ...from, more)
  // Longer than the 200 ms a finger has to rest. A move before that, further than 8 px, would
  // count as a swipe and lift nothing.
  if (more.pointerType === 'touch') await wait(250)
  // 8 px both ways make about 11 px, more than the 6 a mouse needs by default, so this move lifts
  // and the next one carries.
  await pointer('pointermove', from[0] + 8, from[1] + 8, more)
  await pointer('pointermove', ...to, more)
}

const shown = (columns: ShallowRef<string[]>[]) => columns.map((column) => column.value.join('')).join(' ')

describe('dragging', () => {
  // The pointer decides by the middles of the items: at y 45 it is past the middle of the first
  // item, 20, but not of the second, 60, which gives 'xby'. At y 300 it is below both, which means
  // the end.
  it.each([
    ['down in its list', [50, 20], [50, 110], {}, 'bcad xy'],
    ['up in its list', [50, 140], [50, 10], {}, 'dabc xy'],
    ['between two items of another list', [50, 60], [250, 45], {}, 'acd xby'],
    ['to the end of another list', [50, 20], [250, 300], {}, 'bcd xya'],
    ['by a resting finger', [50, 20], [250, 10], { pointerType: 'touch' }, 'bcd axy'],
    ['as a copy', [50, 20], [250, 300], { ctrlKey: true }, 'abcd xya'],
  ] as const)('moves an item %s', async (_, from, to, more, result) => {
    const stop = vi.fn()
    // Copying is allowed in all rows, yet only the one with Ctrl held may leave the item in its
    // first list.
    const columns = mount({ stop, duplication: () => true })
    await drag(from, to, more)
    await pointer('pointerup', to[0], to[1], more)
    await nextTick()
    expect(shown(columns)).toBe(result)
    expect(stop).toHaveBeenCalledOnce()
    expect(document.querySelector('.drag-copy, .drag-placeholder, [data-drag-source]')).toBeNull()
  })

  it.each(['mouse', 'touch'])(
    'lifts what a %s still holds when the lists are free again',
    async (pointerType) => {
      const isBusy = shallowRef(true)
      const columns = mount({}, () => isBusy.value)
      await drag([50, 20], [50, 60], { pointerType })
      // Letting go while the lists are busy ends the first hold for good. Otherwise 'a' would be
      // lifted as well once they are free.
      await pointer('pointerup', 50, 60, { pointerType })
      await drag([50, 60], [250, 300], { pointerType })
      expect(document.querySelector('.drag-copy')).toBeNull()
      // The lift follows from a watcher, without another pointer event. It has to use the last
      // known position, 250, 300, because no move comes before the release.
      isBusy.value = false
      await frame()
      expect(document.querySelector('.drag-copy')!.textContent).toBe('b')
      await pointer('pointerup', 250, 300, { pointerType })
      expect(shown(columns)).toBe('acd xyb')
    },
  )

  it('passes no hidden item when it is lifted and put back', async () => {
    const update = vi.fn()
    const columns = mount({ update })
    // 'b' stays among the items but has no element now, like a hidden one. Putting 'a' back before
    // 'c' must not count as moving it past 'b', which would call `update`.
    document.querySelectorAll('button')[1].remove()
    await drag([50, 20], [50, 25])
    await pointer('pointerup', 50, 25)
    expect([shown(columns), update.mock.calls]).toEqual(['abcd xy', []])
  })

  // With a share of 0.3, 'a' must reach 12 px into 'b', to y 52. Pointer y 30 brings its lower
  // edge to 50, y 34 to 54. Going back from 36 to 33 is less than the 10 px of a tremble and
  // changes nothing; from 45 to 30 is a real turn.
  it.each([
    [[30], 'abcd xy'],
    [[34], 'bacd xy'],
    [[34, 36, 33], 'bacd xy'],
    [[45, 30], 'abcd xy'],
  ])('takes the place of a neighbour that it covers far enough: by way of %j', async (way, result) => {
    const columns = mount({ overlap: 0.3, axis: 'y' })
    await drag([50, 20], [50, 28])
    for (const y of way) await pointer('pointermove', 50, y)
    await pointer('pointerup', 50, way.at(-1)!)
    expect(shown(columns)).toBe(result)
  })

  it('scrolls to the edge at which the pointer waits, and back, but where the item was lifted only after it has been away', async () => {
    const area = document.body.appendChild(document.createElement('div'))
    // Without pointer events, the area lies over the lists but `elementFromPoint` still finds the
    // items below it.
    area.style.cssText =
      'position: fixed; inset: 0 auto auto 0; width: 300px; overflow: auto; pointer-events: none'
    area.innerHTML = '<div style="width: 2000px; height: 400px"></div>'
    area.scrollLeft = 500
    mount({ scrolls: () => [{ element: area, x: 60 }] })
    // The mouse lifts at x 270, inside the right zone that begins at 240. Until the pointer has
    // been away, that zone begins at 270 instead, so resting at 268 scrolls nothing.
    await drag([262, 20], [268, 60])
    await wait(300)
    expect(area.scrollLeft).toBe(500)
    await pointer('pointermove', 295, 60)
    await expect.poll(() => area.scrollLeft).toBeGreaterThan(520)
    await pointer('pointermove', 5, 60)
    await expect.poll(() => area.scrollLeft).toBeLessThan(480)
    // At x 5 the pointer was more than 80 px from where it lifted, which gives the zone its full
    // depth again: the same 268 now scrolls.
    await pointer('pointermove', 268, 60)
    await expect.poll(() => area.scrollLeft).toBeGreaterThan(500)
    await pointer('pointerup', 268, 60)
    const end = area.scrollLeft
    await wait(50)
    expect(area.scrollLeft).toBe(end)
  })

  it('asks about a list that is drawn during the drag', async () => {
    const columns = mount({
      disabledLists: (_, all, report) => report(all.filter(({ owner }) => owner === 1)),
    })
    const element = document.querySelectorAll('.list')[1]
    const late = lists.get(element)!
    // Taken out of the registry while the drag starts and put back in the middle of it, the list
    // looks like one that is drawn late. If nobody asked about it then, 'a' would drop before 'x'.
    lists.delete(element)
    await drag([50, 20], [50, 30])
    lists.set(element, late)
    await pointer('pointermove', 250, 10)
    await pointer('pointerup', 250, 10)
    expect(shown(columns)).toBe('abcd xy')
  })

  it('puts everything back when a message opens over the lists', async () => {
    const columns = mount()
    await drag([50, 20], [250, 10])
    document.body.insertAdjacentHTML('beforeend', '<div aria-modal="true"><button>OK</button></div>')
    // The focus is what calls the drag off, not the insertion: `followPointer` listens for
    // `focusin` inside a modal that doesn't contain the pressed element.
    document.querySelector<HTMLElement>('[aria-modal] button')!.focus()
    expect(document.querySelector('.drag-copy')).toBeNull()
    await pointer('pointerup', 250, 10)
    expect(shown(columns)).toBe('abcd xy')
  })

  it('puts everything back when it is cancelled, by Escape or by the owner after the drop', async () => {
    // When `stop` runs, the lists already show the drop, so cancelling there has to undo an order
    // that was applied.
    const columns = mount({ stop: (state) => state.cancel() })
    await drag([50, 20], [250, 10])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    expect(shown(columns)).toBe('abcd xy')
    await drag([50, 20], [250, 10])
    await pointer('pointerup', 250, 10)
    expect(shown(columns)).toBe('abcd xy')
  })

  it('respects a refusal that arrives while the item hangs over the list', async () => {
    let refuse = (_: DragList<string, number>[]) => {}
    let all: DragList<string, number>[] = []
    const disableDrop = vi.fn()
    const columns = mount({
      disableDrop,
      disabledLists: (_, lists, report) => ([all, refuse] = [lists, report]),
    })
    await drag([50, 20], [250, 10])
    // No pointer event follows before the check, so the refusal itself must call `disableDrop` for
    // the list under the pointer.
    refuse(all.filter(({ owner }) => owner === 1))
    expect(disableDrop).toHaveBeenCalledOnce()
    await pointer('pointerup', 250, 10)
    expect(shown(columns)).toBe('abcd xy')
  })

  it('leaves taps and swipes alone, and swallows the click that ends a drag', async () => {
    const columns = mount()
    const click = vi.fn()
    document.body.addEventListener('click', click)
    const finger = { pointerType: 'touch' }
    // Together: a finger that rests while a busy machine draws would lift the item.
    await Promise.all([pointer('pointerdown', 50, 20, finger), pointer('pointermove', 50, 80, finger)])
    // Outlasts the 200 ms of a resting finger, to show that the swipe has cleared the timer and no
    // late lift comes.
    await wait(250)
    expect(document.querySelector('.drag-copy')).toBeNull()
    await pointer('pointerup', 50, 80, finger)

    // The first round drops 'a' and gives 'bcad'. The second lifts 'b' and calls it off, so the
    // same order is expected after both.
    for (const cancelled of [false, true]) {
      await pointer('pointerdown', 50, 20)
      await pointer('pointermove', 50, 110)
      if (cancelled)
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
      // Sent directly, not through `pointer`, which waits for a frame: the click is swallowed only
      // until the next timer, so it has to follow in the same task.
      document.body.dispatchEvent(new PointerEvent('pointerup', { pointerId: 1, bubbles: true }))
      document.elementFromPoint(50, 110)!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      expect(click).not.toHaveBeenCalled()
      expect(shown(columns)).toBe('bcad xy')
      await wait(10)
    }
    document.querySelector('button')!.click()
    expect(click).toHaveBeenCalledOnce()
  })
})
