import { settingsToSave } from '@/app/common/panels/changesToSave'
import { reportUnclear } from '@/app/common/records/reportUnclear'
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { holds, quietly, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { EmailTemplate } from '@/services/records'

/** A template as its form holds it. */
export interface TemplateDraft extends Omit<EmailTemplate, 'id'> {
  id?: number
  newFiles: File[]
  removedAttachments: number[]
}

const blank = { name: '', subject: '', sender: '', reply_to: '', body: '', attachments: [] }

export const draftOf = (template?: EmailTemplate): TemplateDraft => ({
  ...(template ?? blank),
  newFiles: [],
  removedAttachments: [],
})

export const listTemplates = (project_id: number): Promise<EmailTemplate[]> =>
  quietly(services.emailing_templatesService.list_email_templates(project_id).get)

function alert(failure: ApiFailure): void {
  const { swalService } = services
  if (failure.data.error) void swalService.error(_(failure.data.error))
  else swalService.makeHttpErrorHandler()(failure)
}

const unlessEmpty = <Item>(list: Item[]) => (list.length ? [...list] : undefined)

const textsOf = ({ name, subject, sender, reply_to, body }: Omit<EmailTemplate, 'id'>) => ({
  name,
  subject,
  sender: sender ?? '',
  reply_to: reply_to ?? '',
  // With files, a request brings line ends of its own.
  body: body.replaceAll('\r\n', '\n'),
})

type Texts = ReturnType<typeof textsOf>

/** Files from before are known by their ids, new ones by their names. A colleague may have added more. */
function isSaved(stored: EmailTemplate, texts: Texts, draft: TemplateDraft): boolean {
  const { attachments, newFiles, removedAttachments } = draft
  const known = attachments.map(({ id }) => id)
  const files = stored.attachments.map(({ id, file }) => (known.includes(id) ? id : file.name))
  return (
    holds(textsOf(stored), texts) &&
    newFiles.every(({ name }) => files.includes(name)) &&
    !removedAttachments.some((id) => files.includes(id))
  )
}

interface TemplateToSave {
  draft: TemplateDraft
  /** The draft as it began. */
  original: TemplateDraft
  /** The templates from before. */
  known: readonly EmailTemplate[]
}

/** All texts, as the server wants them. */
async function textsToSave(project_id: number, { draft, original }: TemplateToSave) {
  if (!draft.id) return textsOf(draft)
  const read = async () =>
    textsOf((await listTemplates(project_id)).find(({ id }) => id === draft.id) ?? original)
  return settingsToSave({ original: textsOf(original), edited: textsOf(draft), read }, ['body'])
}

/** Rejected once the user has heard of a refusal. */
export async function saveTemplate(project_id: number, template: TemplateToSave): Promise<void> {
  const { create_email_template, update_email_template } = services.emailing_templatesService
  const { draft, known } = template
  const { id } = draft
  const texts = await textsToSave(project_id, template)
  const values = { ...texts, project_id, attachments: unlessEmpty(draft.newFiles) }
  const delete_attachments = unlessEmpty(draft.removedAttachments)
  const send = id
    ? update_email_template.prepare({ ...values, email_template_id: id, delete_attachments }).put
    : create_email_template.prepare(values).post

  const find: Creation<object | null>['find'] = async (isNew) =>
    (await listTemplates(project_id)).find(
      (one) => (id ? one.id === id : isNew(one)) && isSaved(one, texts, draft),
    )
  const answer = await write<{ error?: string } | null>({
    send: sendOnce(send, { of: draft, known, find }),
    alert,
  })
  if (!answer?.error) return
  // A refusal may come with the status of a success.
  const refusal = new ApiFailure(200, answer)
  alert(refusal)
  throw refusal
}

/** The server sends the template as it was last saved. */
export function sendTestEmail(project_id: number, email_template_id: number): void {
  const { emailing_templatesService, swalService } = services
  void swalService.requiredInput(_('Send the test email to the following address:'), (recipient) =>
    write({
      send: emailing_templatesService.send_test_email(project_id, email_template_id, recipient).post,
      done: () => void swalService.success(_('Email sent')),
      alert: reportUnclear(swalService.makeAutoHttpErrorHandler([400, 403])),
    }),
  )
}
