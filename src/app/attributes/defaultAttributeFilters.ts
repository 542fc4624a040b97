/*
 * Builds menu items that filter by a field's name: two compare it with `empty`, and an input
 * matches the words typed into it. Each hands one finished term to `append`, which leaves joining
 * the query to the caller.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'

declare module '@/app/registry' {
  interface Services {
    defaultAttributeFilters: typeof defaultAttributeFilters
  }
}

/** The filters of all fields that hold text. */
export const defaultAttributeFilters = (
  _project: unknown,
  { name }: { name: string },
  append: (term: string) => void,
): MenuItemSpec[] => [
  { label: _('Empty'), action: () => append(fieldTerm(name, '=', 'empty')) },
  { label: _('Not empty'), action: () => append(fieldTerm(name, '!=', 'empty')) },
  {
    input: true,
    placeholder: _('Value'),
    resetOnSubmit: true,
    submit: (words) => append(fieldTerm(name, '~=', { words })),
  },
]
