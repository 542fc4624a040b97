import { services } from '@/app/registry'
import type { Card, CardModel, ProjectMember } from '@/services/records'
import type { Store } from '@/store'

/** What field types use of modules that build on this one. */
interface Neighbours {
  cardActions: {
    setAttribute(card: Card, field: number, value: unknown): void
    appendAttribute(card: Card, field: number, item: unknown): void
    clearAttribute(card: Card, field: number): void
    switchModel(card: Card, model: CardModel, done?: () => void): void
  }
  cardModal: { open(card: Card): void }
  projectMemberStore: { scopedByProject(project: { id: number }): Store<ProjectMember> }
  textFormatter: { convertMarkdownToPlainText(text: string): string }
}

export const neighbours = services as unknown as Neighbours
