/*
 * Names the dashboard mode, with a title translated at each call.
 */
import { _ } from '@/app/common/translation'

export const report = () => ({ name: 'report', title: _('Dashboard') })
