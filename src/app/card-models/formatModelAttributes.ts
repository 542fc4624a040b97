import { services } from '@/app/registry'
import type { CardModel, Project } from '@/services/records'

/** The names of a type's fields. In a workspace, those of the types that it extends come first. */
export function formatModelAttributes(model: CardModel, project?: Project | null): string {
  const models = project ? services.cardModelStore.getModelChain(model) : [model]
  return models.flatMap(({ attributes }) => attributes?.map(({ name }) => name) ?? []).join(', ')
}
