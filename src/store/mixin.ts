// eslint-disable-next-line @typescript-eslint/no-explicit-any -- TypeScript extends classes of unknown type in this form only
export type Class<Instance = object> = new (...args: any[]) => Instance

/** Lays more behaviour over a class, which stays what it is for everybody who uses it. */
export type Mixin<Instance> = <Base extends Class<Instance>>(Base: Base) => Base

/** Makes instances of classes with the same mixins laid over all of them, in the order of their registration. */
export class Builder<Instance> {
  private readonly defaultMixins: Mixin<Instance>[] = []

  registerDefaultMixin(mixin: Mixin<Instance>): void {
    this.defaultMixins.push(mixin)
  }

  protected assemble<Built extends Instance>(Base: Class<Built>, mixins: Mixin<Instance>[]): Class<Built> {
    return [...this.defaultMixins, ...mixins].reduce((Result, mixin) => mixin(Result), Base)
  }
}
