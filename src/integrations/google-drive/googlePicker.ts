/*
 * Loads Google's picker in two stages: a script brings the loader, and the loader brings the
 * picker. The types describe the part of Google's interface that is used to build and show it.
 */
import { pickerScripts } from '@/links'
import { PickerScript, reportMissingPicker } from '../pickerScript'

declare global {
  interface Window {
    gapi?: { load(module: 'picker', outcome: { callback: () => void; onerror: () => void }): void }
    google?: { picker?: GooglePicker }
  }
}

/**
 * The list of documents may be missing, so a reader needs a default for it.
 */
export interface PickerAnswer {
  action: string
  docs?: { name: string; mimeType: string; url: string }[]
}

interface DocsView {
  setIncludeFolders(included: boolean): DocsView
}

interface PickerBuilder {
  addView(view: DocsView): PickerBuilder
  setOAuthToken(token: string): PickerBuilder
  setDeveloperKey(key: string): PickerBuilder
  setCallback(callback: (answer: PickerAnswer) => void): PickerBuilder
  build(): { setVisible(visible: boolean): void }
}

interface GooglePicker {
  DocsView: new () => DocsView
  PickerBuilder: new () => PickerBuilder
}

const loaderScript = new PickerScript({ src: pickerScripts.google, api: () => window.gapi })

/** Answers nothing when it doesn't come, which the user has been told by then. */
export async function loadGooglePicker(): Promise<GooglePicker | undefined> {
  const loader = await loaderScript.need()
  if (!loader) return
  // An error resolves the promise too, so the wait ends either way. Whether the picker has come is
  // then seen from the window object.
  await new Promise<void>((resolve) => loader.load('picker', { callback: resolve, onerror: resolve }))
  if (!window.google?.picker) reportMissingPicker()
  return window.google?.picker
}
