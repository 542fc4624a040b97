import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { settingsToSave, useLoading, useSaving } from '@/app/common/panels'
import { ifChanged, quietly, write } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { SsoConfig, SsoProvider } from '@/services/records'
import { choiceOf, noSignOn, samlValues, signOnOf, type SignOn } from './signOn'

/** The single sign-on of an organisation: what the server holds, and the form that is filled from its every answer. */
export function useSso(org_id: number) {
  const { baseUrl, browserPopup, ssoService } = useServices()
  const settings = ref<SsoConfig>()
  const providers = shallowRef<SsoProvider[]>([])
  const form = reactive<SignOn>({ ...noSignOn })
  const joinsByDomain = shallowRef(false)

  function fill(answer: SsoConfig): void {
    settings.value = answer
    joinsByDomain.value = !!answer.auto_join_from_domain
    Object.assign(form, signOnOf(answer))
  }

  const read = ssoService.get_sso_config(org_id).get
  const loadings = [
    useLoading(() => quietly<SsoConfig>(read), fill),
    useLoading(
      () => quietly<SsoProvider[]>(ssoService.get_available_providers(org_id).get),
      (all) => (providers.value = all.filter(({ name }) => name !== 'saml')),
    ),
  ]
  const failures = computed(() => loadings.filter(({ state }) => state === 'failed'))

  onScopeDispose(
    appEvents.on('userEmailValidated', () => {
      if (settings.value) settings.value.domain_ownership_validated = true
    }),
  )

  const saving = useSaving()
  const joining = useSaving()
  // At once, so that the answer to a save, which fills the form too, leaves its mark standing.
  watch(form, () => saving.state === 'saved' && (saving.state = 'init'), { flush: 'sync' })

  const ask = (send: Send, changes: object) => {
    const named = ({ provider, ...held }: SsoConfig) => ({ ...held, provider: provider?.name ?? null })
    const lookUp = ifChanged<SsoConfig>(read, changes, named)
    return write<SsoConfig, void>({ send, lookUp, save: fill })
  }
  const update = (values: object) =>
    ask(ssoService.update_sso_config.prepare({ org_id, ...values }).post, values)

  /** The details of SAML are sent together. */
  async function saveSaml(): Promise<void> {
    const formOf = (held: SsoConfig): SignOn => ({ ...noSignOn, ...signOnOf(held) })
    const versions = { original: formOf(settings.value!), edited: { ...form } }
    const readForm = async () => formOf(await quietly<SsoConfig>(read))
    const merged = await settingsToSave({ ...versions, read: readForm })
    return update(samlValues(merged) ?? samlValues(versions.edited)!)
  }

  /** Until the settings have been read the form stands on "Disable": saving that would wipe them. */
  const isBlocked = computed(() => !settings.value || saving.isBlocked || joining.isBlocked)
  const provider = computed(() => providers.value.find((offered) => choiceOf(offered) === form.choice))
  const canSave = computed(
    () => !isBlocked.value && (form.choice === 'off' || !!provider.value || !!samlValues(form)),
  )

  /** A window that is closed by hand reports nothing, so the save begins only when it has come back. */
  function setUp({ name }: SsoProvider): void {
    const address = `${baseUrl.absolute(ssoService.setup_sso_provider.url({ org_id }))}?provider=${name}`
    void browserPopup.open(address).then(() => saving.run(() => ask(read, {})))
  }

  function save(): void {
    if (!canSave.value) return
    if (form.choice === 'off')
      saving.run(() => ask(ssoService.clear_sso_config(org_id).delete, { provider: null }))
    else if (provider.value?.needs_setup) setUp(provider.value)
    else saving.run(() => (samlValues(form) ? saveSaml() : update({ provider: provider.value?.name })))
  }

  function joinByDomain(isOn: boolean): void {
    joinsByDomain.value = isOn
    joining.run(() =>
      update({ auto_join_from_domain: isOn ? settings.value?.domain : null }).finally(
        // There is no button to send it again: a choice that was refused must not look saved.
        () => (joinsByDomain.value = !!settings.value?.auto_join_from_domain),
      ),
    )
  }

  return {
    settings,
    providers,
    form,
    joinsByDomain,
    failures,
    saving,
    isBlocked,
    canSave,
    save,
    joinByDomain,
  }
}
