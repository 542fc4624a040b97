import type { PhoneBridge } from './bridge'
import { browserCredentials } from './browserCredentials'

const pageCheckInterval = 150

/** The address that a window shows, as far as the browser tells: never that of a page of another origin. */
function addressOf(window: Window): string | undefined {
  try {
    return window.location.href
  } catch {
    return undefined
  }
}

const openBrowser: PhoneBridge['openBrowser'] = (url, events) => {
  const size = { width: 480, height: Math.min(720, screen.availHeight) }
  const left = Math.max(0, (screen.width - size.width) / 2)
  const top = Math.max(0, (screen.height - size.height) / 2)
  const features = `popup,width=${size.width},height=${size.height},left=${left},top=${top}`
  const opened = window.open(url, '', features)
  if (!opened) {
    queueMicrotask(() => {
      events.loaderror()
      events.exit()
    })
    return () => {}
  }

  const { origin } = new URL(url, location.href)
  let lastAddress: string | undefined
  const reach = (address: string) => {
    if (address !== lastAddress) events.loadstart((lastAddress = address))
  }
  // The callback page of a server at another origin tells its address when it is asked.
  const hear = ({ source, origin: from, data }: MessageEvent<unknown>) => {
    if (source === opened && from === origin && typeof data === 'string' && data.startsWith(`${origin}/`)) {
      reach(data)
    }
  }
  addEventListener('message', hear)
  const check = setInterval(() => {
    const address = addressOf(opened)
    if (address === undefined) opened.postMessage('address', origin)
    else if (address !== 'about:blank') reach(address)
    if (!opened.closed) return
    clearInterval(check)
    removeEventListener('message', hear)
    events.exit()
  }, pageCheckInterval)
  return () => opened.close()
}

/** A build that the server itself hosts signs in on the server's pages, in this window and with its cookie. */
const isHosted = import.meta.env.VITE_SIGN_IN === 'redirect'

/**
 * Stands in for the phone in an ordinary browser. The camera is left out: the application's own camera
 * window serves there.
 */
export const browserBridge: PhoneBridge = {
  platform: 'browser',

  openBrowser: isHosted ? undefined : openBrowser,

  // Its own window shares the cookies of this page; only the server can take them back.
  forgetCookies: (serverUrl) =>
    void fetch(`${serverUrl}/logout`, { mode: 'no-cors', credentials: 'include' }).catch(() => {}),

  hasNetwork: () => Promise.resolve(navigator.onLine),
  preferredLanguage: () => Promise.resolve(navigator.language),
  credentials: browserCredentials,
}
