import { ellipsis } from '@/app/common/text/ellipsis'
import { enumerate } from '@/app/common/text/enumerate'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** For an import that may have arrived, when only the server knows what it brings. Rejects if the user says no. */
export const askToImportAgain = (made: readonly { title: string }[]): Promise<void> =>
  services.swalService.confirm({
    title: _('Import again?'),
    text: _('The last import may have worked. New since then: {titles}', {
      titles: ellipsis(enumerate(made.map(({ title }) => title)), 200),
    }),
    confirmButtonText: _('Import'),
  })
