import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { Deferred } from '@/app/common/deferred'

declare module '@/app/registry' {
  interface Services {
    config: Config
  }
}

/** What the server says about itself. The file that reads a key adds its own line. */
export interface ServerConfig {
  /** Host and port of the server's own pages. */
  server_name?: string
  /** A picture in place of the product's own logo. */
  navbar_logo_url?: string | null
  /** Present while an administrator acts as this user. */
  impersonating_from?: unknown
}

const copyKey = 'config'

/** The configuration of the server in use, every key a field. */
export interface Config extends ServerConfig {}
export class Config extends Injectable('baseUrl', 'configService', 'connectivity', 'swalService') {
  loaded = false
  private data?: ServerConfig
  private cycle = new Deferred()

  /** Settles once a configuration is set; `reset` begins a new one. */
  get promise(): Promise<void> {
    return this.cycle.promise
  }

  set(data: ServerConfig): void {
    Object.assign(this, data)
    this.loaded = true
    this.data = data
    this.keep()
    this.cycle.settle()
  }

  /** Writes the copy with which the application starts without the server. */
  keep(): void {
    if (this.loaded) writeLocal(copyKey, this.data)
  }

  /** Makes the next `load` ask again. The fields stay readable meanwhile. */
  reset(): this {
    this.loaded = false
    this.cycle = new Deferred()
    return this
  }

  load(): Promise<void> {
    const { promise } = this
    if (this.loaded) return promise
    if (!this.connectivity.online) {
      this.fallBack()
      return promise
    }
    // An answer that comes after a reset may be that of the server left behind.
    const isCurrent = () => promise === this.promise
    void this.configService.get_config().get<ServerConfig>(
      (data) => {
        if (!isCurrent()) return
        this.connectivity.notifyConnectionRecovered()
        this.set(data)
      },
      () => {
        if (!isCurrent()) return
        this.connectivity.notifyConnectionLost()
        this.fallBack()
      },
    )
    return promise
  }

  then<T>(callback: () => T): Promise<T> {
    return this.promise.then(callback)
  }

  private fallBack(): void {
    const copy = readLocal<ServerConfig>(copyKey, {})
    if (Object.keys(copy).length) {
      this.set(copy)
      return
    }
    const question = {
      title: _('Morvane cannot be loaded'),
      confirmButtonText: _('Try again'),
      showCancelButton: this.baseUrl.isCustom,
      cancelButtonText: _('Use another domain'),
      ofApplication: true,
    }
    // Also when it is only closed: without the configuration there is nothing behind it.
    const tryAgain = () => location.reload()
    this.swalService._(question).then((isWanted) => {
      // The home screen offers other domains.
      if (!isWanted) location.hash = '/'
      tryAgain()
    }, tryAgain)
  }
}
