import { shallowReactive } from 'vue'
import type { Screen } from '@/app/screen'
import { Emitter, type Off } from '@/store/emitter'

/** Named values whose every change is told to observers. Components that read one are drawn again when it changes. */
export class ObservablePlainObject<T extends object> {
  readonly data: T
  private readonly observers = new Emitter<{ changed: [data: T] }>()

  constructor(data: T, callback?: (data: T) => void) {
    this.data = shallowReactive(data)
    if (callback) this.observe(callback)
  }

  observe(callback: (data: T) => void): Off {
    return this.observers.on('changed', callback)
  }

  /** Calls back in the screen's next update, until the screen ends. */
  observeForScreen(screen: Screen, callback: (data: T) => void): Off {
    const off = this.observe((data) => screen.nextUpdate(() => callback(data)))
    const forget = screen.whenEnded(off)
    return () => {
      forget()
      off()
    }
  }

  notify(data: T = this.data): void {
    this.observers.emit('changed', data)
  }

  get<Key extends keyof T>(key: Key): T[Key]
  get<Key extends keyof T>(key: Key, defaultValue: Exclude<T[Key], undefined>): Exclude<T[Key], undefined>
  get<Key extends keyof T>(key: Key, defaultValue?: T[Key]): T[Key] | undefined {
    return this.has(key) ? this.data[key] : defaultValue
  }

  /** Fills in what is absent, without telling anybody. */
  setDefaults(values: Partial<T>): this {
    for (const key in values) if (!this.has(key)) this.data[key] = values[key]!
    return this
  }

  update(values: Partial<T>): this
  update<Key extends keyof T>(key: Key, value: T[Key]): this
  update(keyOrValues: keyof T | Partial<T>, value?: unknown): this {
    Object.assign(this.data, typeof keyOrValues === 'object' ? keyOrValues : { [keyOrValues]: value })
    this.notify()
    return this
  }

  /** Negates a value; an absent one becomes `defaultValue`. */
  toggle(key: keyof T, defaultValue = true): this {
    return this.update({ [key]: this.has(key) ? !this.data[key] : defaultValue } as Partial<T>)
  }

  remove(key: keyof T): this {
    if (!this.has(key)) return this
    delete this.data[key]
    this.notify()
    return this
  }

  private has(key: keyof T): boolean {
    return this.data[key] !== undefined
  }
}

/** Its values can be read as properties of its own: `options.showProgress`. */
export type Mirrored<T extends object> = ObservablePlainObject<T> & Readonly<T>

export const mirrored = <T extends object>(data: T, callback?: (data: T) => void): Mirrored<T> =>
  new Proxy(new ObservablePlainObject(data, callback), {
    get: (target, key) => Reflect.get(key in target ? target : target.data, key) as unknown,
  }) as Mirrored<T>
