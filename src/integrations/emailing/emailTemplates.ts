import { sendOnce } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { EmailTemplate, Id } from '@/services/records'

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

export async function listTemplates(project_id: number): Promise<EmailTemplate[]> {
  const request = services.emailing_templatesService.list_email_templates(project_id)
  return (await request.get<EmailTemplate[]>()).data
}

function alert(failure: ApiFailure): void {
  const { swalService } = services
  if (failure.data.error) void swalService.error(_(failure.data.error))
  else swalService.makeHttpErrorHandler()(failure)
}

/** The server may tidy up outer blanks. */
const contentOf = ({ name, subject, body }: Omit<EmailTemplate, 'id'>, files: string[]) =>
  JSON.stringify([name.trim(), subject.trim(), body.trim(), files.sort()])

const filesOf = ({ attachments }: Pick<EmailTemplate, 'attachments'>) =>
  attachments.map(({ file }) => file.name)

function contentToSave(draft: TemplateDraft): string {
  const attachments = draft.attachments.filter(({ id }) => !draft.removedAttachments.includes(id))
  return contentOf(draft, [...filesOf({ attachments }), ...draft.newFiles.map((file) => file.name)])
}

const unlessEmpty = <Item>(list: Item[]) => (list.length ? [...list] : undefined)

/** Rejected once the user has heard of a refusal. `known` are the templates from before. */
export async function saveTemplate(
  project_id: number,
  draft: TemplateDraft,
  known: readonly EmailTemplate[],
): Promise<void> {
  const { create_email_template, update_email_template } = services.emailing_templatesService
  const { id, name, subject, body } = draft
  const values = {
    project_id,
    name,
    subject,
    sender: draft.sender ?? '',
    reply_to: draft.reply_to ?? '',
    body,
    attachments: unlessEmpty(draft.newFiles),
  }
  const delete_attachments = unlessEmpty(draft.removedAttachments)
  const send = id
    ? update_email_template.prepare({ ...values, email_template_id: id, delete_attachments }).put
    : create_email_template.prepare(values).post

  const find = async (before: Id[]) => {
    const content = contentToSave(draft)
    return (await listTemplates(project_id)).find(
      (one) => (id ? one.id === id : !before.includes(one.id)) && contentOf(one, filesOf(one)) === content,
    )
  }
  const answer = await write<{ error?: string } | null>({
    send: sendOnce<object | null>(send, { of: draft, known: () => known.map((one) => one.id), find }),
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
      alert: swalService.makeAutoHttpErrorHandler([400, 403]),
    }),
  )
}
