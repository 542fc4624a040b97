import { Injectable, services, type ServiceName } from '@/app/registry'
import { Dismissed } from '../modal'

declare module '@/app/registry' {
  interface Services {
    browserPopup: BrowserPopup
    webBrowserPopup: WebBrowserPopup
  }
}

declare global {
  interface Window {
    /** Called by the server's page on which an authorisation ends, with its outcome. */
    morvanePopupCallback(succeeded: boolean): void
  }
}

/** What opens another site in a window of its own, on this kind of device. */
export interface PopupHandler {
  /** The address to which the other site returns. */
  getCallbackUrl(): string
  /** Settles when the other site has come back, or rejects when it reports a failure. */
  open(url: string, options?: { width?: number; height?: number }): Promise<unknown>
}

/** Authorisations on other sites, through the handler that the device's configuration chose. */
export class BrowserPopup implements PopupHandler {
  private handler: ServiceName = 'webBrowserPopup'

  setHandler(name: ServiceName): void {
    this.handler = name
  }

  getCallbackUrl(): string {
    return this.chosen.getCallbackUrl()
  }

  open(...args: Parameters<PopupHandler['open']>): Promise<unknown> {
    return this.chosen.open(...args)
  }

  private get chosen(): PopupHandler {
    return services[this.handler] as PopupHandler
  }
}

export class WebBrowserPopup extends Injectable('baseUrl') implements PopupHandler {
  private window: Window | null = null
  private settle?: { resolve: () => void; reject: (reason: Dismissed) => void }

  getCallbackUrl(): string {
    return this.baseUrl.absolute('/static/popup-callback.html')
  }

  open(url: string, { width = 800, height = 600 } = {}): Promise<void> {
    const left = (screen.width - width) / 2
    const top = (screen.height - height) / 2
    // The page that it ends on reports to its opener.
    this.window = window.open(url, '', `width=${width},height=${height},left=${left},top=${top}`)
    return new Promise((resolve, reject) => (this.settle = { resolve, reject }))
  }

  callback(succeeded: boolean): void {
    this.window?.close()
    if (succeeded) this.settle?.resolve()
    else this.settle?.reject(new Dismissed('refused'))
  }
}

export function listenToPopups(): void {
  window.morvanePopupCallback = (succeeded) => services.webBrowserPopup.callback(succeeded)
}
