import { Emitter } from '@/store/emitter'

/** Events of the whole application, with their arguments. The file that sends one adds its own line. */
export interface AppEvents {}

export const appEvents = new Emitter<AppEvents>()
