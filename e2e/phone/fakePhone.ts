import { extname, join } from 'node:path'
import type { BrowserContext, Page } from '@playwright/test'
import { builtPages } from '../site'

export type Platform = 'Android' | 'iOS'

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
}

/** A method of a plug-in: resolves with its answer, or rejects with its refusal. */
type Method = (options: Record<string, unknown>) => unknown

/** What the phones' own half of the bridge sends through the page's half. */
interface Message extends Partial<Call> {
  callbackId: string
  success: boolean
  save?: boolean
  data?: unknown
  error?: { message: string }
}

// The packages for both platforms hold this same file, which a phone runs before the page.
const pageHalf = 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js'

const origin = 'https://localhost'
const pictureFile = '/data/user/0/app.morvane.client/cache/1766800000000.jpeg'
const picture = `${origin}/_capacitor_file_${pictureFile}`

declare global {
  interface Window {
    callPhone(call: Call): Promise<Message | undefined>
    hearPhone(message: Message): void
  }
}

/** Runs in the page: the doors through which each platform lets messages in and out. */
function openDoors({ platform, origin }: { platform: Platform; origin: string }): void {
  const doors = window as unknown as Record<string, unknown>
  const post = (call: Call) =>
    void window.callPhone(call).then((answer) => answer && window.hearPhone(answer))
  if (platform === 'iOS') {
    doors.webkit = { messageHandlers: { bridge: { postMessage: post } } }
    window.hearPhone = (message) =>
      (window.Capacitor as unknown as { fromNative: (message: Message) => void }).fromNative(message)
  } else {
    const bridge = {
      postMessage: (text: string) => post(JSON.parse(text) as Call),
      onmessage: (_event: { data: string }) => {},
    }
    doors.androidBridge = bridge
    window.hearPhone = (message) => bridge.onmessage({ data: JSON.stringify(message) })
  }
  doors.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
  doors.WEBVIEW_SERVER_URL = origin
}

/**
 * The shell of a phone around the built pages. It serves them at an address of their own, and answers the calls of their
 * plug-ins as the native code of those does.
 */
export class FakePhone {
  /** What lies in the keychain or key store. */
  readonly secrets = new Map<string, string>()
  /** The splash screen still hides the application. */
  isCovered = true
  /** The application made way for others. */
  isLeft = false
  private page?: Page
  private readonly listeners = new Map<string, { plugin: string; event: string }>()
  private browser?: Page
  private slidingIn?: Promise<void>
  private picture?: Buffer

  constructor(
    private readonly context: BrowserContext,
    readonly platform: Platform,
    private readonly language: string,
  ) {}

  private readonly plugins: Record<string, Record<string, Method>> = {
    App: { minimizeApp: () => void (this.isLeft = true) },
    CapacitorCookies: { clearAllCookies: () => this.context.clearCookies() },
    Console: { log: () => {} },
    Device: { getLanguageTag: () => ({ value: this.language }) },
    Network: {
      getStatus: async () => {
        const connected = await this.page!.evaluate(() => navigator.onLine)
        return { connected, connectionType: connected ? 'wifi' : 'none' }
      },
    },
    SplashScreen: { hide: () => void (this.isCovered = false) },

    SecureStoragePlugin: {
      keys: () => ({ value: [...this.secrets.keys()] }),
      get: ({ key }) => ({ value: this.secretOf(key as string) }),
      set: ({ key, value }) => {
        this.secrets.set(key as string, value as string)
        return { value: true }
      },
      remove: ({ key }) => {
        this.secretOf(key as string)
        return { value: this.secrets.delete(key as string) }
      },
    },

    Camera: {
      getPhoto: async ({ resultType }) => {
        if (resultType !== 'uri') throw new Error('This camera only makes files')
        this.picture = await this.page!.screenshot({ type: 'jpeg' })
        return { path: `file://${pictureFile}`, webPath: picture, format: 'jpeg', saved: false }
      },
    },

    InAppBrowser: {
      openInWebView: async ({ url, options }) => {
        if ((options as { clearCache: boolean }).clearCache) await this.context.clearCookies()
        const browser = await this.context.newPage()
        browser.on('load', () =>
          this.tell('InAppBrowser', 'browserPageNavigationCompleted', { url: browser.url() }),
        )
        // It isn't documented whether a window that the application closes is told of, too.
        browser.on('close', () => {
          if (this.platform === 'Android' || this.browser) this.tell('InAppBrowser', 'browserClosed')
        })
        void browser.goto(url as string)
        this.browser = browser
        // Until it has slid in, it can't be closed.
        this.slidingIn = new Promise((resolve) => setTimeout(resolve, 700))
        await this.slidingIn
        this.slidingIn = undefined
      },
      close: async () => {
        const { browser } = this
        if (!browser || this.slidingIn) throw new Error('There is no browser to close')
        this.browser = undefined
        await browser.close()
      },
    },
  }

  private secretOf(key: string): string {
    const secret = this.secrets.get(key)
    if (secret === undefined) throw new Error('Item with given key does not exist')
    return secret
  }

  private async answer({ callbackId, pluginId, methodName, options }: Call): Promise<Message | undefined> {
    if (methodName === 'addListener') {
      this.listeners.set(callbackId, { plugin: pluginId, event: options.eventName as string })
      return
    }
    if (methodName === 'removeListener') {
      this.listeners.delete(options.callbackId as string)
      return
    }
    try {
      const data = await this.plugins[pluginId][methodName](options)
      return { callbackId, success: true, data }
    } catch (error) {
      return { callbackId, success: false, error: { message: (error as Error).message } }
    }
  }

  private tell(plugin: string, event: string, data?: object): void {
    for (const [callbackId, listener] of this.listeners) {
      if (listener.plugin !== plugin || listener.event !== event) continue
      const message = { callbackId, success: true, save: true, data }
      // The application may have ended meanwhile.
      this.page!.evaluate((message) => window.hearPhone(message), message).catch(() => {})
    }
  }

  /** The gesture of Android, or its button. */
  async goBack(): Promise<void> {
    const canGoBack = await this.page!.evaluate(
      () => (window as unknown as { navigation: { canGoBack: boolean } }).navigation.canGoBack,
    )
    this.tell('App', 'backButton', { canGoBack })
  }

  /** Starts the application, after ending it if it ran. */
  async start(): Promise<Page> {
    await this.page?.close()
    this.listeners.clear()
    this.isCovered = true
    const page = (this.page = await this.context.newPage())
    await page.exposeFunction('callPhone', (call: Call) => this.answer(call))
    await page.addInitScript(openDoors, { platform: this.platform, origin })
    await page.addInitScript({ path: pageHalf })
    const headers = Object.entries(this.plugins).map(([name, methods]) => ({
      name,
      methods: [
        { name: 'addListener' },
        { name: 'removeListener' },
        ...Object.keys(methods).map((name) => ({ name, rtype: 'promise' })),
      ],
    }))
    await page.addInitScript(
      (headers) => Object.assign(window.Capacitor!, { PluginHeaders: headers }),
      headers,
    )
    await page.route(`${origin}/**`, (route, request) => {
      const { href, pathname } = new URL(request.url())
      if (href === picture) return route.fulfill({ body: this.picture, contentType: 'image/jpeg' })
      // Like a phone: every address without a file name is the page.
      return route.fulfill({ path: join(builtPages, extname(pathname) ? pathname : 'index.html') })
    })
    await page.goto(`${origin}/`)
    return page
  }
}
