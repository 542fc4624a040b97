import { computed, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import type { Card, Project } from '@/services/records'

/** What the user may do in an open card. `target` is the card that shows, `card` the one that was opened. */
export function cardRights(
  card: Ref<Card>,
  target: Ref<Card | undefined>,
  project: Ref<Project | null>,
  isFresh: () => boolean,
) {
  const { connectivity, currentUser, rolePermissions } = useServices()

  /** Asks only where there is a card in a workspace, saved and not archived with another one. */
  const allowed = (ask: (project: Project, card: Card) => boolean) =>
    computed(() => {
      const { value: shown } = target
      return (
        !!shown && !!project.value && !shown._temp && !shown.is_parent_archived && ask(project.value, shown)
      )
    })

  const directiveEditable = allowed(
    (_, { is_archived }) => !connectivity.offline && isFresh() && !is_archived,
  )

  const canManageFields = allowed((project) => rolePermissions.canManageAttributes(project))

  return {
    directiveEditable,
    canManageFields,
    /** Fields can be dragged. The order on the cards of a type belongs to that type. */
    attributesMovable: allowed(
      (project, { model_id }) =>
        directiveEditable.value &&
        (model_id
          ? rolePermissions.isAllowedInProject(project, 'card_model', 'EDIT', model_id)
          : rolePermissions.canManageAttributes(project)),
    ),
    canRename: allowed(
      (project, { id }) =>
        directiveEditable.value &&
        !card.value.is_link &&
        rolePermissions.isAllowedInProject(project, 'card', 'EDIT', id),
    ),
    canShare: allowed((project) => rolePermissions.canManageMembers(project)),
    canArchive: allowed((project, { id }) => rolePermissions.canArchiveCard(project, id)),
    /** Fields and tabs can be added, changed and arranged. */
    attributesEditable: computed(() => directiveEditable.value && canManageFields.value),
    /** Also while disconnected: comments wait. */
    canComment: allowed(
      (project, { is_archived }) => !is_archived && rolePermissions.canCreateComment(project),
    ),
    canLog: allowed((project) => directiveEditable.value && rolePermissions.canCreateLog(project)),
    canSubscribe: allowed(
      (project, { is_template, parent_id }) =>
        directiveEditable.value && !project.is_template && !is_template && !!parent_id && !!currentUser.id,
    ),
    /** Also while disconnected. */
    canCreateChildren: allowed(
      (project, { is_archived }) => !is_archived && rolePermissions.canAddCard(project),
    ),
    canCreateSubBoards: allowed(
      (project, { id }) => directiveEditable.value && rolePermissions.canCreateSubBoards(project, id),
    ),
  }
}
