/*
 * Tests two things that components lean on: signals that tell computed values of changes in plain
 * records and stores, and the tree of screens with its events and endings. The first test drives a
 * small fake store through an emitter, the second a page with a panel below it.
 */
import { computed, effectScope, watchEffect } from 'vue'
import { describe, expect, it } from 'vitest'
import { Emitter } from '@/store/emitter'
import { follow, live } from './live'
import { rootScreen, Screen } from './screen'

declare module './screen' {
  interface ScreenEvents {
    knock: [times: number]
  }
}

describe('live', () => {
  it('runs a computed value again when its record or store changes, and leaves the record plain', () => {
    const events = new Emitter<Record<string, [record?: object]>>()
    const store = {
      on: (names: string | string[], listener: (record?: object) => void) => {
        for (const name of [names].flat()) events.on(name, listener)
        return () => {}
      },
    }
    // A view with a parent: `live(view)` has to listen to the signal of `store`, the only one that
    // `follow` raises here.
    const view = { ...store, parent: store }
    const card = { title: 'Old' }
    const other = { title: 'Other' }
    follow(store)
    let runs = 0
    const title = computed(() => live(card).title)
    const scope = effectScope()
    // With a synchronous flush `runs` can be checked right after an event, without waiting for a
    // tick.
    scope.run(() => watchEffect(() => void (live(view), runs++), { flush: 'sync' }))
    expect(title.value).toBe('Old')

    card.title = 'New'
    events.emit('updated', other)
    // The title has already changed, but only `other` was touched, so the cached value stays.
    expect(title.value).toBe('Old')
    events.emit('updated', card)
    expect(title.value).toBe('New')
    expect(live(card)).toBe(card)

    events.emit('changed')
    // One run when the effect was made and one for "changed"; the updates of single records did
    // not count.
    expect(runs).toBe(2)
    scope.stop()
  })
})

describe('screens', () => {
  it('send events up and down, and end with all that is below them', async () => {
    const page = new Screen(rootScreen)
    const panel = new Screen(page)
    const heard: string[] = []
    page.on('knock', (times) => heard.push(`page ${times}`))
    panel.on('knock', (times) => heard.push(`panel ${times}`))
    panel.emit('knock', 1)
    page.broadcast('knock', 2)
    expect(heard).toEqual(['panel 1', 'page 1', 'page 2', 'panel 2'])

    panel.nextUpdate(() => heard.push('late'))
    panel.whenEnded(() => heard.push('ended'))
    page.end()
    await Promise.resolve()
    // The first four entries are the knocks. "late" is missing because the panel ended with its
    // page before the update came.
    expect(heard.slice(4)).toEqual(['ended'])
    // @ts-expect-error no such event
    page.emit('ring')
  })
})
