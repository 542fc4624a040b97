import { services } from '@/app/registry'
import type { Card } from '@/services/records'

/** What field types use of modules that build on this one. */
interface Neighbours {
  cardModal: { open(card: Card): void }
  textFormatter: { convertMarkdownToPlainText(text: string): string }
}

export const neighbours = services as unknown as Neighbours
