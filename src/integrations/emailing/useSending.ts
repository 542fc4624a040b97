import { reactive } from 'vue'
import { changesOf, useLoading, useSaving } from '@/app/common/panels'
import { sendAgain } from '@/app/common/records/sendOnce'
import { alerted, quietly, write } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { SmtpConnection } from '@/services/records'

export type Sending = ReturnType<typeof useSending>

interface Form {
  isCustom: boolean
  connection: Partial<SmtpConnection>
}

/** The built-in sender has no settings. */
function valuesOf({ isCustom, connection }: Form): Partial<SmtpConnection> | { server: null } {
  const { server, port, username, password, use_tls, default_sender } = connection
  return isCustom ? { server, port, username, password, use_tls, default_sender } : { server: null }
}

const formOf = (stored: Partial<SmtpConnection> | null): Form => ({
  isCustom: !!stored?.server,
  connection: stored || {},
})

/** How a workspace's e-mails are sent. The password goes into no store: it ends with the panel. */
export function useSending(project_id: number) {
  const { emailing_templatesService: service } = useServices()
  const form = reactive(formOf(null))
  let original = valuesOf(form)

  const read = () => quietly<Partial<SmtpConnection> | null>(service.get_smtp_connection(project_id).get)
  const loading = useLoading(read, (stored) => {
    Object.assign(form, formOf(stored))
    original = valuesOf(form)
  })
  const saving = useSaving(form)

  /** Until the settings have been read the form stands on the built-in sender: saving that would wipe them. */
  const canSave = () =>
    loading.state === 'loaded' &&
    !saving.isBlocked &&
    (!form.isCustom || (!!form.connection.server && typeof form.connection.port === 'number'))

  /** A connection is saved whole. What the user left alone goes out as colleagues have it by now. */
  async function send(): Promise<void> {
    const edited = valuesOf(form)
    const changes = changesOf({ original, edited })
    if (!Object.keys(changes).length) return
    const stored = valuesOf(formOf(await alerted(read())))
    const values = { ...edited, ...(edited.server && stored.server ? stored : {}), ...changes }
    await write({
      send: sendAgain(service.configure_smtp_connection.prepare({ project_id, ...values }).post),
    })
    original = edited
  }
  const save = () => canSave() && saving.run(send)

  return { form, loading, saving, canSave, save }
}
