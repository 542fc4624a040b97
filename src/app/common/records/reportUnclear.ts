import { services } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import { _ } from '../translation'
import { mayBeDone } from './write'

/** For what can neither be looked for nor done twice: when no answer came, the user hears that it may have arrived. */
export const reportUnclear =
  (report: OnFailure): OnFailure =>
  (failure) => {
    if (!mayBeDone(failure)) return report(failure)
    void services.swalService.error(_('The server gave no clear answer. Your request may have arrived.'))
  }
