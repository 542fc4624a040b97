import { Camera, CameraResultType, CameraSource } from '@capacitor/camera'
import { Capacitor, CapacitorCookies } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { DefaultWebViewOptions, InAppBrowser } from '@capacitor/inappbrowser'
import { Network } from '@capacitor/network'
import { SplashScreen } from '@capacitor/splash-screen'
import { SecureStoragePlugin as secureStorage } from 'capacitor-secure-storage-plugin'
import type { PhoneBridge } from './bridge'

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
    const { webPath } = await Camera.getPhoto({
      source: CameraSource.Camera,
      resultType: CameraResultType.Uri,
      correctOrientation: true,
      quality: 90,
    })
    if (!webPath) throw new Error('The camera gave no picture')
    return webPath
  },

  readFile: async (url) => (await fetch(url)).blob(),
  hasNetwork: async () => (await Network.getStatus()).connectionType !== 'none',
  preferredLanguage: async () => (await Device.getLanguageTag()).value,
  hideSplashScreen: () => void SplashScreen.hide(),

  // Keychain and Keystore
  credentials: {
    get: async (key) => ((await hasKey(key)) ? (await secureStorage.get({ key })).value : null),
    set: async (key, value) => void (await secureStorage.set({ key, value })),
    remove: async (key) => {
      if (await hasKey(key)) await secureStorage.remove({ key })
    },
  },
}
