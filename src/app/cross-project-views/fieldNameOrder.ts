import { services } from '@/app/registry'

/** How the fields of several workspaces are listed: whatever their case and punctuation, numbers by size. */
export const fieldNameOrder = () =>
  new Intl.Collator(services.translation.languageTag, {
    sensitivity: 'base',
    ignorePunctuation: true,
    numeric: true,
  }).compare
