import { Camera } from '@capacitor/camera'
import { Capacitor, CapacitorCookies, registerPlugin } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { DefaultWebViewOptions, InAppBrowser } from '@capacitor/inappbrowser'
import { Network } from '@capacitor/network'
import { SplashScreen } from '@capacitor/splash-screen'
import type { PhoneBridge } from './bridge'

interface SecureStorage {
  keys(): Promise<{ value: string[] }>
  get(item: { key: string }): Promise<{ value: string }>
  set(item: { key: string; value: string }): Promise<unknown>
  remove(item: { key: string }): Promise<unknown>
}

/** Keychain and Keystore, reached through a plug-in that the phone projects add (see the README). */
const secureStorage = registerPlugin<SecureStorage>('SecureStoragePlugin')

const hasKey = async (key: string) => (await secureStorage.keys()).value.includes(key)

export const deviceBridge: PhoneBridge = {
  platform: Capacitor.getPlatform() === 'ios' ? 'iOS' : 'Android',

  openBrowser(url, events, options) {
    const close = () => void InAppBrowser.close().catch(() => {})
    const listening = [
      InAppBrowser.addListener('browserPageNavigationCompleted', (page) => {
        if (page.url) events.loadstart(page.url)
      }),
      InAppBrowser.addListener('browserClosed', () => {
        for (const listener of listening) void listener.then(({ remove }) => remove())
        events.exit()
      }),
    ]
    // The default options also forget the cookies of whoever signed in here before.
    void InAppBrowser.openInWebView({ url, options: { ...DefaultWebViewOptions, ...options } }).catch(() => {
      events.loaderror()
      events.exit()
    })
    return close
  },

  forgetCookies: () => void CapacitorCookies.clearAllCookies(),

  async takePicture() {
    const { webPath } = await Camera.takePhoto({ correctOrientation: true, quality: 90 })
    if (!webPath) throw new Error('The camera gave no picture')
    return webPath
  },

  readFile: async (url) => (await fetch(url)).blob(),
  hasNetwork: async () => (await Network.getStatus()).connectionType !== 'none',
  preferredLanguage: async () => (await Device.getLanguageTag()).value,
  hideSplashScreen: () => void SplashScreen.hide(),

  credentials: Capacitor.isPluginAvailable('SecureStoragePlugin')
    ? {
        get: async (key) => ((await hasKey(key)) ? (await secureStorage.get({ key })).value : null),
        set: async (key, value) => void (await secureStorage.set({ key, value })),
        remove: async (key) => {
          if (await hasKey(key)) await secureStorage.remove({ key })
        },
      }
    : undefined,
}
