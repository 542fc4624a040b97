import { appEvents } from '@/app/common/appEvents'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    baseUrl: BaseUrl
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    baseUrlChanged: []
  }
}

/** The address of the server in use, against which pictures, files and requests are resolved. */
export class BaseUrl extends Injectable('tarselServiceFactory') {
  url = ''
  /** The user has named this server, perhaps wrongly. */
  isCustom = false

  set(url: string, isCustom = false): void {
    this.isCustom = isCustom
    this.url = url.replace(/\/+$/, '')
    this.tarselServiceFactory.setBaseUrl(this.url)
    appEvents.emit('baseUrlChanged')
  }

  /** Addresses with a scheme stay as they are; anything else belongs to the server. */
  join<T extends string | null | undefined>(url: T): T
  join(url: string | null | undefined): string | null | undefined {
    if (!url || /^([a-z]+:\/\/|data:|blob:)/i.test(url)) return url
    if (url.startsWith('//')) return location.protocol === 'file:' ? `https:${url}` : url
    return this.url + url
  }

  /**
   * Where others find a screen of the application: by its path, which a server can read. The phone's own copy of the page
   * has no address that they could open.
   */
  ofPage({ fullPath }: { fullPath: string }): string {
    return this.absolute(fullPath)
  }

  absolute(url: string): string {
    return this.url ? this.join(url) : location.origin + url
  }
}
