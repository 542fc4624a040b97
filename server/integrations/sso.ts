/*
 * Keeps an organisation's sign-on settings, with administrator level demanded by each route:
 * through readable() to look, through changeable() to write. The settings live in org.sso and
 * consist of the provider with its details and the auto-join domain. A provider that needs no
 * set-up is chosen by update_sso_config, one that does by the set-up page, and each refuses the
 * other kind. answer() turns the stored settings into what the client gets.
 */
import type { SsoConfig, SsoProvider } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import type { SsoSettings, StoredOrg } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { publicOrigin } from '../origins.ts'
import { badRequest } from '../refusal.ts'
import { demandOrgLevel, demandOrgLevelToRead, Level } from '../rights.ts'
import { Redirect, route } from '../routes.ts'

const providers: SsoProvider[] = [
  { name: 'saml', title: 'SAML 2.0', needs_setup: false },
  { name: 'google', title: 'Google', needs_setup: false },
  { name: 'directory', title: 'Company directory', needs_setup: true },
]

/**
 * Laid over the old settings before a new choice, so nothing of the former provider remains. It
 * has no auto_join_from_domain, which therefore survives a change of provider.
 */
const noSignOn = { provider: null, idp_metadata_url: null, entity_id: null, login_url: null, x509_cert: null }

function readable(call: Call): StoredOrg {
  const org = orgIn(call)
  demandOrgLevelToRead(call.user, org.id, Level.admin)
  return org
}

function changeable(call: Call): StoredOrg {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  return org
}

/** Administrators speak for the domain of their own address, once that is validated. */
const domainOf = ({ user }: Call) => user.email.split('@')[1]

/**
 * The stored settings are spread first so that the provider, a bare name there, is then replaced
 * by an object: 'saml' becomes { name: 'saml' }.
 */
function answer(call: Call, { sso, slug }: StoredOrg): SsoConfig {
  const origin = publicOrigin(call.request)
  return {
    ...sso,
    provider: sso.provider ? { name: sso.provider } : null,
    domain: domainOf(call),
    domain_ownership_validated: !!call.user.email_validated,
    can_auto_join_from_domain: true,
    morvane_login_url: `${origin}/login?org=${slug}`,
    acs_url: `${origin}/sso/${slug}/acs`,
    metadata_url: `${origin}/sso/${slug}/metadata`,
  }
}

function providerIn(call: Call): SsoProvider {
  const provider = providers.find(({ name }) => name === call.text('provider'))
  if (!provider) throw badRequest('There is no such provider')
  return provider
}

function secureAddress(call: Call, name: string): string {
  const address = call.text(name)
  // The prefix rules out other schemes, and canParse() catches what has the prefix but is still no
  // address, such as the prefix alone.
  if (!address.startsWith('https://') || !URL.canParse(address))
    throw badRequest('The identity provider must be reached by https')
  return address
}

function signOnIn(call: Call): Partial<SsoSettings> {
  const { name: provider, needs_setup } = providerIn(call)
  if (needs_setup) throw badRequest('This provider must be set up first')
  if (provider !== 'saml') return { provider }
  // SAML takes either the address of its metadata or the three details one by one; if the address
  // is present, the details are not read.
  if (call.has('idp_metadata_url'))
    return { provider, idp_metadata_url: secureAddress(call, 'idp_metadata_url') }
  return {
    provider,
    entity_id: call.text('entity_id'),
    login_url: secureAddress(call, 'login_url'),
    x509_cert: call.text('x509_cert'),
  }
}

function joiningDomainIn(call: Call): string | null {
  const domain = call.optionalText('auto_join_from_domain')
  // An administrator can name just the domain of their own validated address. A missing domain
  // skips the check, which lets the setting be cleared.
  if (domain && (domain !== domainOf(call) || !call.user.email_validated))
    throw badRequest('This domain has not been validated')
  return domain
}

route('sso.get_sso_config', 'GET', (call) => answer(call, readable(call)))

route('sso.get_available_providers', 'GET', (call) => {
  readable(call)
  return providers
})

route('sso.update_sso_config', 'POST', (call) => {
  const org = changeable(call)
  // A request changes one half of the settings: with a provider the auto-join domain is kept,
  // without one the provider is kept. signOnIn() runs before Object.assign() writes, so a refused
  // choice changes nothing.
  if (call.has('provider')) Object.assign(org.sso, noSignOn, signOnIn(call))
  else org.sso.auto_join_from_domain = joiningDomainIn(call)
  return answer(call, org)
})

route('sso.clear_sso_config', 'DELETE', (call) => {
  const org = changeable(call)
  org.sso = { ...noSignOn, auto_join_from_domain: null }
  return answer(call, org)
})

/** The provider is not asked: it counts as having agreed. */
route('sso.setup_sso_provider', 'PAGE', (call) => {
  const org = changeable(call)
  const { name, needs_setup } = providerIn(call)
  if (!needs_setup) throw badRequest('This provider needs no set-up')
  Object.assign(org.sso, noSignOn, { provider: name })
  return new Redirect('/static/popup-callback.html')
})
