/*
 * Drives the three cloud pickers through the entries they add to `services.fileProviders`, with
 * services, window globals and script loading replaced by fakes. `pick` runs an entry, the fake
 * picker records the options it is given, and the test calls the callback among them to see what
 * reaches `finish`. The script list, `config` and the window globals live on from test to test, so
 * their order matters.
 */
import { afterEach, expect, test, vi } from 'vitest'
import '@/app/common'
import { replaceService, services, start } from '@/app/registry'
import { ExtensionList } from '@/app/common/extensionList'
import type { FileProviderSpec } from '@/app/common/files/fileProviders'
import type { OnFailure } from '@/services/apiTypes'
import dropbox from './dropbox'
import googleDrive from './google-drive'
import type { PickerAnswer } from './google-drive/googlePicker'
import oneDrive from './onedrive'

const error = vi.fn()
const finish = vi.fn()
const openPopup = vi.fn()
const tokens = vi.fn<() => object | undefined>()
/**
 * Holds the settings and can be waited for as well: `then` runs the step without an argument, so
 * waiting ends with undefined instead of unwrapping the same object again and again.
 */
const config = { dropbox_app_key: 'key', then: (step: () => unknown) => Promise.resolve().then(step) }
replaceService('config', config as never)
replaceService('swalService', { error })
replaceService('fileProviders', new ExtensionList((): FileProviderSpec[] => []))
replaceService('baseUrl', { absolute: (path) => `https://server${path}`, join: (path) => path })
replaceService('browserPopup', { open: openPopup, getCallbackUrl: () => 'https://server/back' })
replaceService('google_integrationService', {
  get_tokens: () => ({
    // When `tokens` gives undefined the request counts as failed: the failure callback hears it,
    // and the promise yields whatever that returns.
    get(_success?: null, failed?: OnFailure) {
      const data = tokens()
      return Promise.resolve(data ? { data } : failed?.(new Error() as never))
    },
  }),
} as never)

// No script is fetched: the tests say how each one ends.
const scripts: HTMLScriptElement[] = []
// Since the element stays out of the page, its onload and onerror wait until `endScript`
// dispatches to the newest one.
document.head.append = (script) => void scripts.push(script as HTMLScriptElement)
const endScript = (event: 'load' | 'error') => scripts.at(-1)!.dispatchEvent(new Event(event))

start([googleDrive, oneDrive, dropbox])
afterEach(() => void vi.resetAllMocks())

const pick = (name: string) =>
  services.fileProviders
    .get()
    .find(({ label }) => label === `Attach from ${name}`)!
    .execute(finish, () => {})

test('only a configured script is fetched ahead; one that failed is reported, and fetched again', async () => {
  await expect
    .poll(() => scripts.map(({ id, dataset }) => [id, dataset.appKey]))
    .toEqual([['dropboxjs', 'key']])
  // This pick joins the load that was begun ahead, so there is still one script after the failure.
  const failing = pick('Dropbox')
  endScript('error')
  await failing
  expect(error.mock.calls).toEqual([['An error occured']])
  expect(scripts).toHaveLength(1)

  const picking = pick('Dropbox')
  const choose = vi.fn<NonNullable<Window['Dropbox']>['choose']>()
  // Has to be there before the load event: the handler looks for the API and removes a script that
  // brought none.
  window.Dropbox = { choose }
  endScript('load')
  await picking
  expect(scripts).toHaveLength(2)
  const [options] = choose.mock.calls[0]
  expect(options).toMatchObject({ multiselect: true, folderselect: false })
  options.success([{ name: 'a', link: 'https://files/a' }])
  expect(finish.mock.calls).toEqual([[[{ name: 'a', url: 'https://files/a' }]]])
})

test.each(['OneDrive', 'Google Drive'])(
  'no script is fetched for %s on a server without it',
  async (name) => {
    const before = scripts.length
    await pick(name)
    expect(scripts).toHaveLength(before)
    expect(error).toHaveBeenCalledOnce()
  },
)

test('OneDrive gives folders without a type, and download addresses where there is no page', async () => {
  const open = vi.fn<NonNullable<Window['OneDrive']>['open']>()
  window.OneDrive = { open }
  Object.assign(config, { office365_client_id: 'client' })
  await pick('OneDrive')
  const [options] = open.mock.calls[0]
  expect(options).toMatchObject({
    clientId: 'client',
    advanced: { redirectUri: 'https://server/login/office365/filepicker' },
  })
  // Both items carry a download address, yet the folder keeps its page: the download is used where
  // `webUrl` is empty. Without a `file` the type becomes null.
  const download = { '@microsoft.graph.downloadUrl': 'https://download' }
  options.success({
    value: [
      { ...download, name: 'folder', webUrl: 'https://page' },
      { ...download, name: 'file', webUrl: '', file: { mimeType: 'text/csv' } },
    ],
  })
  expect(finish).toHaveBeenCalledWith([
    { name: 'folder', url: 'https://page', mimetype: null },
    { name: 'file', url: 'https://download', mimetype: 'text/csv' },
  ])
})

/** Answers what the picker was told. */
function standInForGoogle() {
  const told: Record<string, unknown> = {}
  function Builder() {
    // Takes any method name: `setOAuthToken('token')` sets `told.setOAuthToken` to 'token' and
    // returns the builder for the next step. Views and pickers write to the same record.
    const builder: object = new Proxy(
      {},
      { get: (_, step: string) => (value: unknown) => ((told[step] = value), builder) },
    )
    return builder
  }
  window.gapi = {
    load(_module, { callback }) {
      window.google = { picker: { DocsView: Builder, PickerBuilder: Builder } as never }
      callback()
    },
  }
  return told
}

test('Google Drive links the account first, and opens with the tokens that come after that', async () => {
  const told = standInForGoogle()
  // The first answer has an empty access token, which leads to the popup; the next read finds a
  // full one.
  tokens.mockReturnValueOnce({ access_token: '' }).mockReturnValue({ access_token: 'token', api_key: 'key' })
  await pick('Google Drive')
  expect(openPopup.mock.calls).toEqual([['/login/google?next=https://server/back']])
  expect(told).toMatchObject({
    setIncludeFolders: true,
    setOAuthToken: 'token',
    setDeveloperKey: 'key',
    setVisible: true,
  })
  const answer = told.setCallback as (answer: PickerAnswer) => void
  const docs = [{ name: 'Plan', mimeType: 'text/csv', url: 'https://page' }]
  answer({ action: 'cancel', docs })
  answer({ action: 'picked', docs })
  expect(finish.mock.calls).toEqual([[[]], [[{ name: 'Plan', mimetype: 'text/csv', url: 'https://page' }]]])
})

test.each([
  ['the tokens fail', undefined, 1],
  ['the link is refused', { access_token: '' }, 0],
])('Google Drive opens no picker when %s', async (_case, answer, alerts) => {
  const told = standInForGoogle()
  // Undefined makes the request fail, which is reported once; an empty token leads to the popup,
  // whose rejection stays silent.
  tokens.mockReturnValue(answer)
  openPopup.mockRejectedValue(new Error())
  await pick('Google Drive')
  expect(told).toEqual({})
  expect(error).toHaveBeenCalledTimes(alerts)
})
