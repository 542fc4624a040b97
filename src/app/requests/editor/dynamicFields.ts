import { _ } from '@/app/common/translation'

/** What the server can find out about a submission by itself. */
export const dynamicFields = () => [
  { type: 'user_agent', entry: _('Capture user agent'), label: _('user agent') },
  { type: 'browser', entry: _('Capture browser name'), label: _('browser name') },
  { type: 'browser_version', entry: _('Capture browser version'), label: _('browser version') },
  { type: 'os', entry: _('Capture os name'), label: _('os name') },
  { type: 'os_version', entry: _('Capture os version'), label: _('os version') },
  { type: 'referrer', entry: _('Capture referrer'), label: _('referrer') },
  { type: 'country', entry: _('Capture country from IP'), label: _('country') },
  { type: 'utm_source', entry: _('Capture utm_source parameter'), label: _('UTM source') },
  { type: 'requester_email', entry: _('Save the email of the requester'), label: _('requester email') },
]
