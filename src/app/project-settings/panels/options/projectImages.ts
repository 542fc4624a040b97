import type { ImageUpload } from '@/app/common/files/upload'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card, Project } from '@/services/records'

/** The pictures of a workspace. Its cover, which is also its thumbnail as a template, is that of its main card. */
export function projectImages(project: Project) {
  const { cardActions, cardStore, cardsService, projectStore, projectsService } = services
  const card = cardStore.tryGet(project.top_level_card_id) ?? project.top_level_card
  const setCover = (image_cover_url: string | null) => void cardStore.upsert({ id: card.id, image_cover_url })

  const toProject = (field: 'image_cover' | 'template_preview_media', after?: () => void): ImageUpload => ({
    request: (file) => projectsService.update_project.prepare({ project_id: project.id, [field]: file }).post,
    save(answer: Project) {
      projectStore.upsert(projectStore.loader().sideLoad(answer))
      after?.()
    },
  })
  const cover: ImageUpload = {
    request: (image_cover) => cardsService.update.prepare({ card_id: card.id, image_cover }).post,
    save: (answer: Card) => setCover(answer.image_cover_url),
  }

  return {
    cover,
    // A cover would hide the new background.
    background: toProject('image_cover', () => setCover(null)),
    preview: toProject('template_preview_media'),
    coverUrl: () => live(card).image_cover_url,
    resetCover: () => cardActions.update(card, { image_cover_url: null }),
  }
}
