import type { PickedFile } from '@/app/common/files/fileProviders'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { loadGooglePicker, type PickerAnswer } from './googlePicker'

interface Tokens {
  /** Empty while the user has no usable link to a Google account. */
  access_token?: string
  api_key: string
}

const reportBrokenLink = () =>
  void services.swalService.error(
    _(
      'It seems there is an error connecting to Google. Please re-authentify your account from the Third Party Accounts section of your Account page',
    ),
  )

async function linkAccount(): Promise<Tokens> {
  const { baseUrl, browserPopup, google_integrationService } = services
  await browserPopup.open(baseUrl.join(`/login/google?next=${browserPopup.getCallbackUrl()}`))
  return (await google_integrationService.get_tokens().get<Tokens>()).data
}

const filesIn = ({ action, docs = [] }: PickerAnswer): PickedFile[] =>
  action === 'picked' ? docs.map(({ name, mimeType, url }) => ({ name, mimetype: mimeType, url })) : []

export async function pickFromGoogleDrive(finish: (files: PickedFile[]) => void): Promise<void> {
  const asking = services.google_integrationService.get_tokens().get<Tokens>(null, reportBrokenLink)
  // The configuration has no key for Google: its script is fetched only for a server that hands out tokens.
  const picker = (window.gapi || (await asking)) && (await loadGooglePicker())
  const answer = await asking
  if (!picker || !answer) return
  // The user has either given up, or has been told of the failure.
  const tokens = answer.data.access_token ? answer.data : await linkAccount().catch(() => null)
  if (!tokens) return

  new picker.PickerBuilder()
    .addView(new picker.DocsView().setIncludeFolders(true))
    .setOAuthToken(tokens.access_token ?? '')
    .setDeveloperKey(tokens.api_key)
    .setCallback((picked) => finish(filesIn(picked)))
    .build()
    .setVisible(true)
}
