/*
 * Answers the application's wishes through Capacitor plugins. `findPhone` imports it on a native
 * platform only and puts it in the place of `browserBridge`. A browser window's plugin events
 * become the callbacks of `BrowserWindowEvents`, while most other services unwrap a plugin's
 * answer to the plain value that `PhoneBridge` promises. Listeners of a window go when it ends;
 * the one for "Back" stays.
 */
import { App } from '@capacitor/app'
import { Camera, CameraResultType, CameraSource } from '@capacitor/camera'
import { Capacitor, CapacitorCookies } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { DefaultWebViewOptions, InAppBrowser } from '@capacitor/inappbrowser'
import { Network } from '@capacitor/network'
import { SplashScreen } from '@capacitor/splash-screen'
import { SecureStoragePlugin as secureStorage } from 'capacitor-secure-storage-plugin'
import { _ } from '@/app/common/translation'
import type { PhoneBridge } from './bridge'

const hasKey = async (key: string) => (await secureStorage.keys()).value.includes(key)

/** The server's pages go on knowing who signed in on them. */
const windowOptions = () => ({
  ...DefaultWebViewOptions,
  clearCache: false,
  clearSessionCache: false,
  closeButtonText: _('Close'),
})

export const deviceBridge: PhoneBridge = {
  platform: Capacitor.getPlatform() === 'ios' ? 'iOS' : 'Android',

  openBrowser(url, events, options) {
    // These are promises of handles, so `end` has to wait for each before it can remove it.
    const listening = [
      InAppBrowser.addListener('browserPageNavigationCompleted', (page) => {
        if (page.url) events.loadstart(page.url)
      }),
      InAppBrowser.addListener('browserClosed', () => end()),
    ]
    const end = () => {
      for (const listener of listening) void listener.then(({ remove }) => remove())
      events.exit()
    }
    // The caller's options come last and win: `handleAuth` passes `clearCache: true` over the
    // false above.
    const opening = InAppBrowser.openInWebView({ url, options: { ...windowOptions(), ...options } })
    // A window that fails to open still reports `exit`, after `loaderror`, as in the browser.
    opening.catch(() => {
      events.loaderror()
      end()
    })
    // A window that is still sliding in can't be closed, and one that we close may end without the event.
    return () => void opening.then(() => InAppBrowser.close()).then(end, () => {})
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
  onBack: (stepBack) =>
    void App.addListener('backButton', ({ canGoBack }) => {
      // False comes from the home screen, or when nothing is left to go back to.
      if (!stepBack(canGoBack)) void App.minimizeApp()
    }),

  // Keychain and Keystore
  credentials: {
    // A key that was never stored gives null, which `accessToken.restore` reads as nobody signed
    // in.
    get: async (key) => ((await hasKey(key)) ? (await secureStorage.get({ key })).value : null),
    set: async (key, value) => void (await secureStorage.set({ key, value })),
    remove: async (key) => {
      if (await hasKey(key)) await secureStorage.remove({ key })
    },
  },
}
