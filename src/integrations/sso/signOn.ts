import type { SsoConfig, SsoProvider } from '@/services/records'

/** How users sign in, as the form holds it. */
export interface SignOn {
  /** The prefix keeps the server's names apart from our own. */
  choice: 'off' | 'metadata' | 'details' | `provider:${string}`
  idp_metadata_url: string
  entity_id: string
  login_url: string
  x509_cert: string
}

export const noSignOn: Readonly<SignOn> = {
  choice: 'off',
  idp_metadata_url: '',
  entity_id: '',
  login_url: '',
  x509_cert: '',
}

export const choiceOf = ({ name }: Pick<SsoProvider, 'name'>): SignOn['choice'] => `provider:${name}`

/** What the stored settings change in the form. */
export function signOnOf({ provider, idp_metadata_url, ...details }: SsoConfig): Partial<SignOn> {
  if (!provider) return noSignOn
  if (provider.name !== 'saml') return { choice: choiceOf(provider) }
  if (idp_metadata_url) return { ...noSignOn, choice: 'metadata', idp_metadata_url }
  return {
    ...noSignOn,
    choice: 'details',
    entity_id: details.entity_id ?? '',
    login_url: details.login_url ?? '',
    x509_cert: details.x509_cert ?? '',
  }
}

const isUrl = (text: string) => /^[a-z][a-z\d+.-]*:\/\/[^\s/]\S*$/i.test(text)

/** What is sent for the chosen kind of SAML; nothing while one of its fields is empty or wrong. */
export function samlValues({ choice, idp_metadata_url, entity_id, login_url, x509_cert }: SignOn) {
  if (choice === 'metadata' && isUrl(idp_metadata_url)) return { provider: 'saml', idp_metadata_url }
  if (choice === 'details' && entity_id && isUrl(login_url) && x509_cert)
    return { provider: 'saml', entity_id, login_url, x509_cert }
  return undefined
}
