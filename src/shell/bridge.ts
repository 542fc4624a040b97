import { browserBridge } from './browserBridge'

declare global {
  interface Window {
    /** The shell of a phone puts it here before the page loads. */
    Capacitor?: { isNativePlatform(): boolean }
  }
}

export interface BrowserWindowEvents {
  /** A page starts to load, or was reached. */
  loadstart(url: string): void
  loaderror(): void
  /** The window has closed, whoever closed it. */
  exit(): void
}

/** Keeps secrets where other applications and backups cannot read them. */
export interface Credentials {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
  /** Removes what only this tab of a browser holds. */
  removeFromTab?(key: string): void
}

/** What the application asks of the phone. Every service may be missing. */
export interface PhoneBridge {
  platform: 'iOS' | 'Android' | 'browser'
  /** Opens a page in a browser window inside the application; the answer closes it. */
  openBrowser?(url: string, events: BrowserWindowEvents, options?: object): () => void
  /** Forgets who signed in on the pages of this server. */
  forgetCookies?(serverUrl: string): void
  /** Takes one picture and answers the address of its file. */
  takePicture?(): Promise<string>
  readFile?(url: string): Promise<Blob>
  hasNetwork?(): Promise<boolean>
  /** As the device writes it, for example "fr-FR". */
  preferredLanguage?(): Promise<string>
  hideSplashScreen?(): void
  /** Asks at each "Back" of the phone. When the answer is false, the application makes way for others. */
  onBack?(stepBack: (canGoBack: boolean) => boolean): void
  credentials?: Credentials
}

export let bridge: PhoneBridge = browserBridge

/** What only a phone needs comes in files of its own, and those need the files of the start: these can't wait for it. */
export async function findPhone(): Promise<void> {
  if (window.Capacitor?.isNativePlatform()) bridge = (await import('./deviceBridge')).deviceBridge
}
