import { computed } from 'vue'
import { describe, expect, it } from 'vitest'
import { Store, StoreLoader } from '@/store'
import { live } from './live'
import { Injectable, module, services, start } from './registry'

/**
 * Gives the names below their types; the makers are registered separately, inside the tests.
 */
declare module './registry' {
  interface Services {
    greeter: Greeter
    guestStore: GuestStore
    guestStoreLoader: GuestStoreLoader
    door: Door
  }
}

class Greeter extends Injectable('door') {
  greet(name: string) {
    return this.door.isOpen ? `Hello ${name}` : 'Closed'
  }
}

/**
 * Door and Greeter need each other. Neither reads the other in its constructor, so both can be
 * made: knocking reads the greeter, which then finds the door already made.
 */
class Door extends Injectable('greeter') {
  isOpen = true
  knock() {
    return this.greeter.greet('you')
  }
}

class GuestStore extends Store<{ id: number; name: string }, GuestStoreLoader> {
  override localStorageKey = 'guests'
  /**
   * Opts out of the storage on the device that the registry gives to stores by default.
   */
  override enableLocalStorage = false
}

class GuestStoreLoader extends StoreLoader<GuestStore> {}

describe('services', () => {
  it('are made on first use and may name each other', () => {
    module('test').service('greeter', Greeter).service('door', Door)
    expect(services.door.knock()).toBe('Hello you')
    expect(services.door).toBe(services.door)
  })

  it('take stand-ins for their collaborators', () => {
    expect(new Greeter({ door: { isOpen: false } }).greet('you')).toBe('Closed')
  })

  it('catch wrong names at compile time', () => {
    // @ts-expect-error no such service
    class Lost extends Injectable('nobody') {}
    // @ts-expect-error no such field
    const field = () => new Greeter().door.colour as unknown
    // The check is the compiler's; this only uses both names, and the function is never called.
    expect([Lost, field]).toHaveLength(2)
    // @ts-expect-error no such service
    expect(() => services.nobody as unknown).toThrow('"nobody"')
  })
})

it('runs every configuration step before the first run step', () => {
  const steps: string[] = []
  const step = (name: string) => () => void steps.push(name)
  // Module "a" names its run step first, to show that the kind of step decides and not the order
  // of the calls.
  start([
    module('a').run(step('a run')).config(step('a config')),
    module('b').config(step('b config 1')).config(step('b config 2')).run(step('b run')),
  ])
  expect(steps).toEqual(['a config', 'b config 1', 'b config 2', 'a run', 'b run'])
})

describe('stores', () => {
  it('are made at start, with a loader for themselves and for each view', () => {
    const guests = module('guests')
      .store('guestStore', GuestStore)
      .storeLoader('guestStore', GuestStoreLoader)
    // Starting runs the step that makes the store.
    start([guests])
    const { guestStore } = services
    const view = guestStore.scoped({ name: 'Ann' })
    expect(guestStore.loader()).toBe(services.guestStoreLoader)
    // A view keeps its loader once made, and that loader works on the view instead of the whole
    // store.
    expect(view.loader()).toBe(view.loader())
    expect(view.loader().store).toBe(view)
  })

  it('tell components of every change, also those that live for a while', () => {
    const guests = services.guestStore.newInstance()
    guests.resetWithoutLocalStorage()
    const guest = guests.insert({ id: 1, name: 'Ann' })
    const name = computed(() => live(guest).name)
    const names = computed(() => live(guests.scoped({})).query().pluck('name'))
    // Both values are read before the update, so they are cached; the second expectation holds
    // only if the change reaches them.
    expect([name.value, names.value]).toEqual(['Ann', ['Ann']])
    guests.update({ id: 1, name: 'Bob' })
    expect([name.value, names.value]).toEqual(['Bob', ['Bob']])
  })
})
