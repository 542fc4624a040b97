import { describe, expect, it } from 'vitest'
import { Injectable, module, services, start } from './registry'

declare module './registry' {
  interface Services {
    greeter: Greeter
    door: Door
  }
}

class Greeter extends Injectable('door') {
  greet(name: string) {
    return this.door.isOpen ? `Hello ${name}` : 'Closed'
  }
}

class Door extends Injectable('greeter') {
  isOpen = true
  knock() {
    return this.greeter.greet('you')
  }
}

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
    expect([Lost, field]).toHaveLength(2)
    // @ts-expect-error no such service
    expect(() => services.nobody as unknown).toThrow('"nobody"')
  })
})

it('runs every configuration step before the first run step', () => {
  const steps: string[] = []
  const step = (name: string) => () => void steps.push(name)
  start([
    module('a').run(step('a run')).config(step('a config')),
    module('b').config(step('b config 1')).config(step('b config 2')).run(step('b run')),
  ])
  expect(steps).toEqual(['a config', 'b config 1', 'b config 2', 'a run', 'b run'])
})
