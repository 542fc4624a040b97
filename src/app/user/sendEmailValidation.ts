import { reportUnclear } from '@/app/common/records/reportUnclear'
import { alerting, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

/** Has the server send the link that confirms the user's address, and says so. */
export function sendEmailValidation(): void {
  const { swalService, userService } = services
  const sent = _('We have sent you an email to confirm your email address. Please follow the link inside.')
  void write({
    send: userService.send_email_validation().post,
    done: () => void swalService.info(sent),
    alert: reportUnclear(alerting()),
  })
}
