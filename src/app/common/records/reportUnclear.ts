import { services } from '@/app/registry'
import { ApiFailure, type OnFailure } from '@/services/apiTypes'
import { _ } from '../translation'
import { mayBeDone, type OnRefused } from './write'

const textOfUnclear = () => _('The server gave no clear answer. Your request may have arrived.')

/** For what can neither be looked for nor done twice: when no answer came, the user hears that it may have arrived. */
export const reportUnclear =
  (report: OnFailure): OnFailure =>
  (failure) => {
    if (!mayBeDone(failure)) return report(failure)
    void services.swalService.error(textOfUnclear())
  }

/** The same for those who tell the user themselves. */
export const tellUnclear =
  (tell: OnRefused): OnRefused =>
  (failure) =>
    tell(mayBeDone(failure) ? new ApiFailure(0, { error: textOfUnclear() }) : failure)
