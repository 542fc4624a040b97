import { computed } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { toBoard } from '@/app/project/boardLinks'
import { services } from '@/app/registry'
import type { Card, Project } from '@/services/records'

/** The open page without a card. Tiles must not be drawn again whenever one opens. */
const openPage = computed(() => {
  const { router } = services
  const { path, query } = router.currentRoute.value
  return router.resolve({ path, query }).href
})

const pageOf = (board: RouteLocationRaw) => services.router.resolve(board).href

/** Where a link to the card leads: to the card on the open board, or to the page of its own workspace. */
export function cardAddress({ ref }: Card, project: Project): string {
  const isOpen = services.boardContext.isActiveProject(project.id)
  return `${isOpen ? openPage.value : pageOf(toBoard(project))}#${ref}`
}

/** The page of the board below a card; for a link, of the one below the card that it stands for. */
export function boardAddress({ is_link, link, ref }: Card, project: Project | null): string | undefined {
  const [slug, cardRef] = is_link ? [link?.project_slug, link?.ref] : [project?.slug, ref]
  return slug && cardRef !== undefined ? pageOf(toBoard({ slug }, cardRef)) : undefined
}
