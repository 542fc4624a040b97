import { Emitter, type Off } from '@/store/emitter'

declare module '@/app/registry' {
  interface Services {
    otherTabs: OtherTabs
  }
}

/** What tabs tell each other, with its arguments: plain data. The file that tells one adds its own line. @public */
export interface TabNews {}

/** The other tabs and windows of this browser that show the application. No tab hears itself. */
export class OtherTabs {
  private readonly heard = new Emitter<TabNews>()
  private channel?: BroadcastChannel

  join(): void {
    if (typeof BroadcastChannel === 'undefined') return
    this.channel = new BroadcastChannel('morvane')
    this.channel.onmessage = ({ data }: MessageEvent<[keyof TabNews, ...TabNews[keyof TabNews]]>) => {
      const [name, ...args] = data
      this.heard.emit(name, ...args)
    }
  }

  tell<Name extends keyof TabNews>(name: Name, ...args: TabNews[Name]): void {
    this.channel?.postMessage([name, ...args])
  }

  on<Name extends keyof TabNews>(name: Name, listener: (...args: TabNews[Name]) => void): Off {
    return this.heard.on(name, listener)
  }
}
