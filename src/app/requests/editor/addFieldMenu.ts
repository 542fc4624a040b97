/*
 * Builds the menu that appends a field to a form draft: the title, the offered card fields, then
 * headings, texts and captures. The checks read the draft when they are called, so they follow its
 * current fields.
 */
import type { MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import type { Attribute, RequestFormField } from '@/services/records'
import { dynamicFields } from './dynamicFields'
import { setFields, type FormDraft } from './formDraft'

export function addFieldMenu(form: FormDraft, offered: Attribute[]): MenuSpec {
  // Goes through setFields, which also keeps the draft's e-mail positions in step with its fields.
  const adding = (field: RequestFormField) => () => setFields(form, [...form.fields, field])
  return {
    config: [
      {
        label: _('Title'),
        // A form takes one title, while headings, texts and captures may be added repeatedly.
        enabled: () => !form.fields.some(({ type }) => type === 'title'),
        action: adding({ type: 'title', label: _('Title'), description: '', required: true }),
      },
      ...offered.map((attribute) => ({
        label: attribute.name,
        // Compares by attribute id, since labels may differ or repeat. A capture that holds the
        // same attribute does not count, as its type is not 'attribute'.
        enabled: () =>
          !form.fields.some((field) => field.type === 'attribute' && field.attribute?.id === attribute.id),
        action: adding({
          type: 'attribute',
          label: attribute.name,
          description: '',
          required: false,
          attribute: { ...attribute },
        }),
      })),
      { label: '--' },
      { label: _('Heading'), action: adding({ type: 'header', label: '' }) },
      { label: _('Text content'), action: adding({ type: 'text', description: '' }) },
      {
        label: _('Dynamic fields'),
        submenu: dynamicFields().map(({ type, entry }) => ({
          label: entry,
          action: adding({ type, attribute_id: null }),
        })),
      },
    ],
  }
}
