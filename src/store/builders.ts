import { Builder, type Class, type Mixin } from './mixin'
import type { AnyStore } from './store'
import type { StoreLoader } from './storeLoader'

class StoreBuilder extends Builder<AnyStore> {
  /** A new root store of the class, with the default mixins and the given ones. */
  build<S extends AnyStore>(StoreClass: Class<S>, ...mixins: Mixin<AnyStore>[]): S {
    return new (this.assemble(StoreClass, mixins))()
  }
}

class StoreLoaderBuilder extends Builder<StoreLoader<AnyStore>> {
  /** A new loader of the class for the store, with the default mixins and the given ones. */
  build<S extends AnyStore, Loader extends StoreLoader<AnyStore>>(
    store: S,
    LoaderClass: new (store: S) => Loader,
    ...mixins: Mixin<StoreLoader<AnyStore>>[]
  ): Loader {
    return new (this.assemble(LoaderClass, mixins))(store)
  }
}

export const storeBuilder = new StoreBuilder()
export const storeLoaderBuilder = new StoreLoaderBuilder()
