import { sendRemoval } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { AdminTableAction, Identified } from './types'

/** The request is prepared before the question: it names the rows that were selected then, whatever loads meanwhile. */
export const deleteAction = (
  request: (ids: Identified['id'][]) => Send,
  deleted?: (ids: Identified['id'][]) => void,
): AdminTableAction<Identified> => ({
  title: _('Delete'),
  icon: 'trash',
  action(rows, done) {
    const ids = rows.map(({ id }) => id)
    const send = sendRemoval(request(ids))
    void services.swalService.confirmDelete(() => void write({ send, save: () => deleted?.(ids), done }))
  },
})
