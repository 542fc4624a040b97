import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'

/** Stand in the menu of an editor until its choices are there; null are those that could not be loaded. */
export const missingChoices = (choices: null | undefined, retry: () => void): MenuItemSpec[] =>
  choices === null
    ? [
        { desc: _('This could not be loaded.') },
        { label: _('Try again'), icon: 'bi-arrow-clockwise', action: retry, noCloseAfterAction: true },
      ]
    : [
        {
          label: _('Loading'),
          icon: 'fa-spinner fa-spin',
          classes: 'mod-coming',
          isDisabled: true,
          focusOnLoad: false,
        },
      ]
