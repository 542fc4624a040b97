import { appEvents } from '@/app/common/appEvents'
import type { ServerConfig } from '@/app/main/session/config'
import type { Services } from '@/app/registry'
import type { User } from '@/services/records'
import { accessToken } from './accessToken'
import { serverChoice } from './serverChoice'

declare global {
  interface Window {
    MORVANE_CONFIG?: ServerConfig
    CURRENT_USER?: User | null
    /** The commands of a feedback widget. */
    UserVoice?: { push(command: unknown[]): unknown }
  }
}

/** A server that renders the page can write its configuration and the user into it, which saves asking for them. */
export function takePreloads({ authentification, config, currentUser }: Services): void {
  if (serverChoice.custom) return
  if (window.MORVANE_CONFIG) config.set(window.MORVANE_CONFIG)
  // The page knows the user by a cookie. A token would go with the requests instead, and may be somebody else's.
  if (!window.CURRENT_USER?.id || accessToken.isInUse() || serverChoice.url !== location.origin) return
  void authentification.handlerInstance.acceptCookie?.()
  currentUser.preloaded = window.CURRENT_USER
}

export function identifyToFeedbackWidget({ currentUser }: Services): void {
  appEvents.on('signedIn', () => window.UserVoice?.push(['identify', { email: currentUser.email }]))
}
