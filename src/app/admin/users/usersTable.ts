/*
 * Describes the admin table of users: ready-made filters, columns and actions on selected rows.
 * All three are built when called, so their labels are translated then, and filters and columns
 * follow the configuration of that moment. Columns hand a clicked user to the caller's callback,
 * while the bulk actions send requests themselves and pass `done` on.
 */
import { sendAgain } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { day, timeAgo } from '../cells'
import type { AdminUser } from '../records'
import { deleteAction } from '../table/deleteAction'
import type { AdminTableAction, Columns } from '../table/types'

export function filterShortcuts(): [label: string, filter: string][] {
  const shortcuts: [string, string][] = [
    [_('Active in the last 30 days'), '+active'],
    [_('Accessed in the last 30 days'), '+access'],
    [_('NOT active in the last 30 days'), '!active'],
    [_('NOT accessed in the last 30 days'), '!access'],
    [_('Has NEVER been active'), 'active="never"'],
    [_('Has NEVER accessed morvane passed the signup date'), 'access="never"'],
    [_('Participates to no workspaces'), '!workspaces'],
    [_('Participates to no team workspaces'), '!teamworkspaces'],
    [_('Has no personal workspaces'), '!persoworkspaces'],
    [_('Belongs to no teams'), '!teams'],
    [_('Is disabled'), '+disabled'],
    [_('Is auto disabled'), '+autodisabled'],
    [_('Is observer'), '+observer'],
    [_('Is admin'), '+admin'],
    [_('Is super admin'), '+superadmin'],
    [_('Has 2FA enabled'), '+twofactorauth'],
    [_('Has 2FA disabled'), '!twofactorauth'],
  ]
  // The same setting adds the matching column in `userColumns`, so filter and column appear
  // together.
  if (services.config.has_approved_domains) shortcuts.push([_('NOT from approved domain'), '!approved'])
  return shortcuts
}

const nameOfRole = (role: AdminUser['role']) =>
  ({ observer: _('Observer'), user: _('User'), admin: _('Admin'), superadmin: _('Super Admin') })[role]

export function userColumns(open: (user: AdminUser) => void): Columns<AdminUser> {
  const columns: Columns<AdminUser> = [
    { title: '#ID', property: 'id' },
    { title: _('Username'), property: 'username', click: (_name, user) => open(user) },
    { title: _('Email'), property: 'email' },
    {
      title: _('Role'),
      property: 'role',
      // Being disabled hides the role: a disabled admin reads "Disabled", though the column still
      // sorts by `role`.
      format: (role, user) => (user.is_disabled ? _('Disabled') : nameOfRole(role)),
    },
    { title: _('Workspaces'), property: 'nb_projects' },
    { title: _('Teams'), property: 'nb_org_memberships' },
    { title: _('Last active'), property: 'last_activity_at', ...timeAgo },
    { title: _('Last access'), property: 'last_access_at', format: day },
    { title: _('Signup at'), property: 'signup_at', ...timeAgo },
    { title: _('2FA'), property: '2fa_enabled', format: (isOn) => (isOn ? _('Yes') : _('No')) },
  ]
  if (services.config.has_approved_domains) {
    columns.push({
      title: _('Approved domain'),
      property: 'is_from_approved_domain',
      // A missing value reads as "No", just like false.
      format: (isApproved) => (isApproved ? _('Yes') : _('No')),
    })
  }
  return columns
}

export function bulkActions(): AdminTableAction<AdminUser>[] {
  const { bulk_delete_users, bulk_update_users } = services.adminService
  // Makes an action that sends one request for all its rows, with only the given fields beside
  // their ids: disabling an admin leaves `role` out of the request.
  const change = (
    title: string,
    values: Partial<Pick<AdminUser, 'role' | 'is_disabled'>>,
  ): AdminTableAction<AdminUser> => ({
    title,
    // The ids are taken when the action runs, not when the list of actions is built.
    action: (rows, done) =>
      void write({
        send: sendAgain(bulk_update_users.prepare({ ids: rows.map(({ id }) => id), ...values }).put),
        done,
      }),
  })
  // The changes ask no question here, whereas deletion waits for a confirmation. Super admins can
  // be shown and filtered for, but no bulk action grants that role.
  return [
    change(_('Disable'), { is_disabled: true }),
    change(_('Enable'), { is_disabled: false }),
    change(_('Make observer'), { role: 'observer' }),
    change(_('Make user'), { role: 'user' }),
    change(_('Make admin'), { role: 'admin' }),
    deleteAction((ids) => bulk_delete_users.prepare({ ids }).delete),
  ]
}
