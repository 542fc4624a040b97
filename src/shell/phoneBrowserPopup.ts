import { Injectable } from '@/app/registry'
import { bridge } from './bridge'

declare module '@/app/registry' {
  interface Services {
    phoneBrowserPopup: PhoneBrowserPopup
  }
}

/** Opens pages of the server in a browser window inside the application. */
export class PhoneBrowserPopup extends Injectable('baseUrl') {
  getCallbackUrl(): string {
    return this.baseUrl.absolute('/static/popup-callback.html')
  }

  /** Resolves with the last address reached, once the window has closed: also when the user closed it. */
  open(url: string, options?: object, closeOnMatch = /\/popup-callback\.html/): Promise<string | undefined> {
    return new Promise((resolve) => {
      let lastUrl: string | undefined
      const close = bridge.openBrowser?.(
        url,
        {
          loadstart(url) {
            lastUrl = url
            if (closeOnMatch.test(url)) close?.()
          },
          loaderror: () => close?.(),
          exit: () => resolve(lastUrl),
        },
        options,
      )
      if (!close) resolve(undefined)
    })
  }
}
