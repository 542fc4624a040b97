import { inject, type InjectionKey } from 'vue'

/** A hosted component tells the list it stands in that it is ready. */
export const hostedReadyKey: InjectionKey<() => void> = Symbol('hostedReady')
export const useHostedReady = () => inject(hostedReadyKey, () => {})
