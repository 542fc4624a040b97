/** Ends a subscription. Calling it twice is harmless. */
export type Off = () => void

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- listeners of any event stand in one table
type Listener = (...args: any[]) => void

/**
 * Listeners by event name, called in the order of their registration. Each delivery works on a copy of the
 * list: a listener added meanwhile waits for the next event, one removed meanwhile still hears this one.
 */
export class Emitter<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly listeners = new Map<keyof Events, Listener[]>()

  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Off {
    const list = this.listeners.get(name) ?? []
    this.listeners.set(name, list)
    list.push(listener)
    let active = true
    return () => {
      if (!active) return
      active = false
      list.splice(list.indexOf(listener), 1)
    }
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const listener of [...(this.listeners.get(name) ?? [])]) listener(...args)
  }
}
