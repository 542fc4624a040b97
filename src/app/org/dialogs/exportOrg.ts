import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** Has the server prepare a file of the whole organisation, which the user gets by e-mail. */
export function exportOrg(
  org: { id: number },
  { withFiles = false, withUserOrgs = false } = {},
): Promise<unknown> {
  const { organizationsService, swalService } = services
  const values = { org_id: org.id, bundle_files: withFiles, include_user_orgs: withUserOrgs }
  return write({
    send: organizationsService.export.prepare(values).post,
    done: () =>
      void swalService.info(
        _('You will receive an email with a link to download your exported file'),
        _('Export in progress'),
      ),
  })
}
