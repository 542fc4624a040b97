import { reactive } from 'vue'
import { useLoading, useSaving } from '@/app/common/panels'
import { write } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { SmtpConnection } from '@/services/records'

export type Sending = ReturnType<typeof useSending>

/** How a workspace's e-mails are sent. The password goes into no store: it ends with the panel. */
export function useSending(project_id: number) {
  const { emailing_templatesService: service } = useServices()
  const form = reactive<{ isCustom: boolean; connection: Partial<SmtpConnection> }>({
    isCustom: false,
    connection: {},
  })

  const loading = useLoading(
    () => service.get_smtp_connection(project_id).get<Partial<SmtpConnection> | null>(),
    ({ data }) => Object.assign(form, { isCustom: !!data?.server, connection: data || {} }),
  )
  const saving = useSaving(form)

  /** Until the settings have been read the form stands on the built-in sender: saving that would wipe them. */
  const canSave = () =>
    loading.state === 'loaded' &&
    !saving.isBlocked &&
    (!form.isCustom || (!!form.connection.server && typeof form.connection.port === 'number'))

  function save(): void {
    if (!canSave()) return
    const { server, port, username, password, use_tls, default_sender } = form.connection
    const values = form.isCustom
      ? { server, port, username, password, use_tls, default_sender }
      : { server: null }
    saving.run(() =>
      write({ send: service.configure_smtp_connection.prepare({ project_id, ...values }).post }),
    )
  }
  return { form, loading, saving, canSave, save }
}
