/*
 * Creates an organisation and answers with its record. The request goes through `sendOnce`, which
 * also gets a way to find the organisation in the server's list.
 */
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { AdminOrg } from './records'
import { newestRow } from './table/listing'

export function createOrg(name: string): Promise<Pick<AdminOrg, 'id' | 'slug'>> {
  const { adminService, swalService } = services
  const { create_org, list_organizations } = adminService
  // The name is compared trimmed: typing " Acme " finds "Acme".
  const find: Creation<AdminOrg>['find'] = (isNew) =>
    newestRow<AdminOrg>(list_organizations, name, (org) => isNew(org) && org.name === name.trim())
  return write({
    send: sendOnce(create_org(name).post, { makes: 'organisation', known: [], find }),
    alert: swalService.makeAutoHttpErrorHandler([400]),
  })
}
