import type { RouteLocationNamedRaw } from 'vue-router'

/** The pages that show a board, by the names of their routes. */
export const isBoardRoute = (name: unknown): boolean => name === 'project' || name === 'project_board'

/** The main board of a workspace or, with the number of a card, the one below that. */
export const toBoard = ({ slug }: { slug: string }, cardRef?: number | null) =>
  (cardRef
    ? { name: 'project_board', params: { projectId: slug, cardRef } }
    : { name: 'project', params: { projectId: slug } }) satisfies RouteLocationNamedRaw
