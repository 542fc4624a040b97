import type { InjectionKey } from 'vue'

/** Provided by hosts that have no room for the unscheduled cards beside a calendar. */
export const withoutSidePanelKey: InjectionKey<boolean> = Symbol('without side panel')
