import { inject, type InjectionKey, type Ref } from 'vue'
import type { AdminConfig } from './records'

/** What the console offers its panels. */
export interface AdminConsole {
  adminConfig: AdminConfig
  /** What follows the panel's name in the address: 12 of "#users/12". The panel empties it when it has taken it. */
  panelArg: Ref<string | undefined>
}

export const adminConsoleKey: InjectionKey<AdminConsole> = Symbol('adminConsole')

export const useAdminConsole = (): AdminConsole => inject(adminConsoleKey)!
