import { getCurrentScope, hasInjectionContext, inject, onScopeDispose, provide, type InjectionKey } from 'vue'
import { Emitter, type Off } from '@/store/emitter'

/** Events that screens send each other, with their arguments. The file that sends one adds its own line. @public */
export interface ScreenEvents {}

let updates: (() => void)[] = []

function runUpdates(): void {
  const pass = updates
  updates = []
  for (const update of pass) update()
}

/** A component's place in the tree of screens. What is made with it ends with it. */
export class Screen {
  ended = false
  private readonly children = new Set<Screen>()
  private readonly events = new Emitter<ScreenEvents>()
  private readonly endings = new Set<() => void>()

  constructor(
    readonly parent?: Screen,
    /** The element that it is drawn in, where that is a drop or a dialog and not the page. */
    readonly host: Element | undefined = parent?.host,
  ) {
    parent?.children.add(this)
  }

  /** Whether this is the other screen, or one below it. */
  isWithin(other: Screen): boolean {
    return this === other || !!this.parent?.isWithin(other)
  }

  on<Name extends keyof ScreenEvents>(name: Name, listener: (...args: ScreenEvents[Name]) => void): Off {
    return this.events.on(name, listener)
  }

  /** To this screen and every screen above it. */
  emit<Name extends keyof ScreenEvents>(name: Name, ...args: ScreenEvents[Name]): void {
    this.events.emit(name, ...args)
    this.parent?.emit(name, ...args)
  }

  /** To this screen and every screen below it. */
  broadcast<Name extends keyof ScreenEvents>(name: Name, ...args: ScreenEvents[Name]): void {
    this.events.emit(name, ...args)
    for (const child of [...this.children]) child.broadcast(name, ...args)
  }

  /** Runs `update` with all others of this turn, in their order, unless the screen has ended by then. */
  nextUpdate(update: () => void): void {
    if (!updates.length) queueMicrotask(runUpdates)
    updates.push(() => {
      if (!this.ended) update()
    })
  }

  /** Runs `step` when the screen ends (at once if it has); the answer takes it back. */
  whenEnded(step: () => void): Off {
    if (this.ended) step()
    else this.endings.add(step)
    return () => this.endings.delete(step)
  }

  end(): void {
    if (this.ended) return
    this.ended = true
    for (const child of [...this.children]) child.end()
    this.parent?.children.delete(this)
    for (const step of this.endings) step()
    this.endings.clear()
  }
}

const key: InjectionKey<Screen> = Symbol('screen')
export const hostKey: InjectionKey<Element> = Symbol('screen host')

/** Above all screens: for what lasts as long as the application. */
export const rootScreen = new Screen()

/**
 * This component's own screen, below that of the nearest component above that has one. What is shown apart
 * from the application's tree, such as a drop, names the screen that opened it.
 */
export function useScreen(parent?: Screen): Screen {
  const isInComponent = hasInjectionContext()
  const screen = isInComponent
    ? new Screen(parent ?? inject(key, rootScreen), inject(hostKey, undefined))
    : new Screen(parent ?? rootScreen)
  if (isInComponent) provide(key, screen)
  if (getCurrentScope()) onScopeDispose(() => screen.end())
  return screen
}
