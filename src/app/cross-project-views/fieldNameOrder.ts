import { translation } from '@/app/common/translation'

/** How the fields of several workspaces are listed: whatever their case and punctuation, numbers by size. */
export const fieldNameOrder = () =>
  new Intl.Collator(translation.languageTag, {
    sensitivity: 'base',
    ignorePunctuation: true,
    numeric: true,
  }).compare
