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

type Attachments = EmailTemplate['attachments']

interface TemplateToSave {
  draft: TemplateDraft
  /** The draft as it began. */
  original: TemplateDraft
  /** The templates from before. */
  known: readonly EmailTemplate[]
}

/** The files that each form has sent. Though its save has failed, they may have arrived. */
const sentFiles = new WeakMap<TemplateDraft, File[]>()

/** What the form changes, laid over the template as it is now; and the files that its earlier tries have brought. */
async function laidOver(project_id: number, { draft, original }: TemplateToSave, sent: File[]) {
  let brought: Attachments = []
  const read = async () => {
    const stored = (await listTemplates(project_id)).find(({ id }) => id === draft.id) ?? original
    const known = original.attachments.map(({ id }) => id)
    brought = stored.attachments.filter(
      ({ id, file }) => !known.includes(id) && sent.some(({ name }) => name === file.name),
    )
    return textsOf(stored)
  }
  const edits = { original: textsOf(original), edited: textsOf(draft), read }
  return { texts: await settingsToSave(edits, ['body']), brought }
}

/** Rejected once the user has heard of a refusal. */
export async function saveTemplate(project_id: number, template: TemplateToSave): Promise<void> {
  const { create_email_template, update_email_template } = services.emailing_templatesService
  const { draft, known } = template
  const newFiles = [...draft.newFiles]
  const sent = sentFiles.get(draft) ?? []
  sentFiles.set(draft, [...sent, ...newFiles])
  const { texts, brought } = draft.id
    ? await laidOver(project_id, template, sent)
    : { texts: textsOf(draft), brought: [] }

  /** The new files are known by their names, those from before by their ids. A colleague may have added more. */
  const holdsAll = (stored: EmailTemplate, added: File[], before: number[] = [], removed: number[] = []) => {
    const files = stored.attachments.map(({ id, file }) => (before.includes(id) ? id : file.name))
    return (
      holds(textsOf(stored), texts) &&
      added.every(({ name }) => files.includes(name)) &&
      !removed.some((id) => files.includes(id))
    )
  }

  /** Of the files that earlier tries have brought, those that the form still has stay, and are not sent again. */
  function updateOf(email_template_id: number) {
    const isSame = (one: File, { file }: Attachments[0]) => one.name === file.name && sent.includes(one)
    const added = newFiles.filter((one) => !brought.some((there) => isSame(one, there)))
    const unwanted = brought.filter((there) => !newFiles.some((one) => isSame(one, there)))
    const removed = [...draft.removedAttachments, ...unwanted.map(({ id }) => id)]
    const before = [...draft.attachments, ...brought].map(({ id }) => id)
    const request = update_email_template.prepare({
      ...texts,
      project_id,
      email_template_id,
      attachments: unlessEmpty(added),
      delete_attachments: unlessEmpty(removed),
    })
    const lookUp = async () =>
      (await listTemplates(project_id)).find(
        (one) => one.id === email_template_id && holdsAll(one, added, before, removed),
      )
    return { send: request.put, lookUp }
  }

  function creation() {
    const values = { ...texts, project_id, attachments: unlessEmpty(newFiles) }
    const find: Creation<EmailTemplate>['find'] = async (isNew) =>
      (await listTemplates(project_id)).find((one) => isNew(one) && holdsAll(one, newFiles))
    const details = newFiles.map(({ name, size }) => `${name} ${size}`).join()
    return { send: sendOnce(create_email_template.prepare(values).post, { of: draft, details, known, find }) }
  }

  const steps = draft.id ? updateOf(draft.id) : creation()
  const answer = await write<{ error?: string } | null>({ ...steps, alert })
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
