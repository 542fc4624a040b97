type Listener = (event: CustomEvent) => void

/**
 * Local events with their details. Unlike the browser's own targets, each delivery works on the list as it
 * was when it began, and a listener added twice is called twice.
 */
export class TarselPushEventTarget<Details> {
  private readonly listeners: { type: keyof Details; listener: Listener }[] = []

  addEventListener<Type extends keyof Details>(
    type: Type,
    listener: (event: CustomEvent<Details[Type]>) => void,
  ): void {
    this.listeners.push({ type, listener })
  }

  removeEventListener<Type extends keyof Details>(
    type: Type,
    listener: (event: CustomEvent<Details[Type]>) => void,
  ): void {
    const index = this.listeners.findIndex((entry) => entry.type === type && entry.listener === listener)
    if (index >= 0) this.listeners.splice(index, 1)
  }

  /** False when a listener prevented the event's default. */
  dispatchEvent(event: CustomEvent): boolean {
    for (const { listener } of this.listeners.filter(({ type }) => type === event.type)) listener(event)
    return !event.defaultPrevented
  }

  protected tell<Type extends keyof Details & string>(type: Type, detail?: Details[Type]): void {
    this.dispatchEvent(new CustomEvent(type, { detail }))
  }
}
