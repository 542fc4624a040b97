import type { StoredCard, StoredProject, StoredUser } from '../db.ts'
import { badRequest } from '../refusal.ts'

/** What a chart is computed from. */
export interface Source {
  projects: StoredProject[]
  cards: StoredCard[]
  options: Record<string, unknown>
  user: StoredUser | null
  /** Asked for one workspace, whose members the client knows. */
  isProject: boolean
}

export const textOption = ({ options }: Source, name: string): string =>
  typeof options[name] === 'string' ? options[name] : ''

/** The contexts or log categories in use that an option means: by an id, by `{id, name}` or by `{name}` alone. */
export function typesNamed<Type extends { id: number; name: string; used_by: number[] }>(
  all: Type[],
  value: unknown,
  { projects }: Source,
): Type[] {
  const { id, name } = (typeof value === 'object' && value ? value : { id: value }) as Partial<Type>
  const found = all.filter(
    (type) =>
      projects.some((project) => type.used_by.includes(project.id)) &&
      (Number(id) ? type.id === Number(id) : type.name === name),
  )
  if (!found.length) throw badRequest('What this chart is about is not used here any more')
  return found
}
