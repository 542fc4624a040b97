/*
 * Loads, creates, updates and impersonates a user for the admin pages. Creation and update share
 * one save helper, and a single user is read through a filtered listing. An update compares the
 * draft with its original, sends the editable differences, then brings row and original up to
 * date.
 */
import { changesToSave } from '@/app/common/panels'
import { sendAgain, sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import { resources } from '@/services/resources'
import type { AdminUser } from '../records'
import { loaderOf, newestRow } from '../table/listing'

export type UserDraft = Partial<AdminUser> & { password?: string }

/**
 * The id is left out because the update adds it from the row, whatever the draft holds.
 */
const editable = resources.admin.update_user.params.filter((name) => name !== 'user_id')

const save = (send: Send) =>
  write<AdminUser>({ send, alert: services.swalService.makeAutoHttpErrorHandler([400]) })

/** No request reads a single user, but the listing finds one by its id. */
export async function loadUser(id: number | string): Promise<AdminUser | undefined> {
  const load = loaderOf<AdminUser>(services.adminService.list_users)
  const { results } = await load({ page: 1, filter: `#${id}`, sort_by: null, sort_asc: false })
  // The id may be text or a number, so "7" finds user 7; without a match the result is undefined.
  return results.find((user) => String(user.id) === String(id))
}

export function createUser(draft: UserDraft): Promise<AdminUser> {
  const { username = '', password, email, must_reset_password_at_login, display_name } = draft
  const { create_user, list_users } = services.adminService
  const { post } = create_user(username, password, email, must_reset_password_at_login, display_name)
  // A row counts as the created one only if it is new and its username is exactly the one sent.
  const find: Creation<AdminUser>['find'] = (isNew) =>
    newestRow<AdminUser>(list_users, username, (user) => isNew(user) && user.username === username)
  return save(sendOnce(post, { makes: 'user', known: [], find }))
}

/** Saves what the form has changed. The row takes the answer, also when its page has closed by then. */
export async function updateUser(row: AdminUser, edited: UserDraft, original: UserDraft): Promise<void> {
  const { list_users, update_user } = services.adminService
  // Falls back to the row in hand when the listing does not return it.
  const read = async (): Promise<UserDraft> =>
    (await newestRow<AdminUser>(list_users, `#${row.id}`, ({ id }) => id === row.id)) ?? row
  const changes = await changesToSave({ original, edited, read }, ['system_message'])
  // Changed names that the request does not accept are dropped here.
  const names = editable.filter((name) => name in changes)
  const values = Object.fromEntries(names.map((name) => [name, changes[name]]))
  const answer = await save(sendAgain(update_user.prepare({ ...values, user_id: row.id }).put))
  // A rejected save never gets here, so row and original then keep their old values.
  Object.assign(row, answer)
  Object.assign(original, changes)
}

export function impersonate({ id }: AdminUser): void {
  const text = _(
    'Impersonating this user will give you access to all his data. Make sure you have the user approval before doing so.',
  )
  void services.swalService.confirm({ title: _('Are you sure?'), text }, () =>
    services.authentification.switchUser(`/admin/impersonate?user_id=${id}`),
  )
}
