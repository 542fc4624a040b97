/*
 * Lists templates: the published ones for anybody, and those that a person has used or that a
 * person or organization owns for signed-in users. Published projects are chosen by isPublished
 * and an optional locale, while owned templates must be open to the reader. The lists of templates
 * end in answerFor, which gives one shape to them all. canCopyProject is exported and also decides
 * which used templates are still listed.
 */
import type { Call } from '../call.ts'
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { canOpenProject } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { config } from '../user/config.ts'
import { projectAnswer } from './answers.ts'

type Reader = StoredUser | null

/** Small, so that the few sample templates fill several pages. */
const perPage = 3

const isPublished = (project: StoredProject) => project.include_in_template_library && !project.is_archived

/** Everybody may copy what is published, also without being allowed to open it. */
export const canCopyProject = (reader: Reader, project: StoredProject): boolean =>
  isPublished(project) || canOpenProject(reader, project)

/**
 * Takes the reader first, so that the result can be handed straight to map.
 */
const answerFor = (reader: Reader) => (template: StoredProject) => {
  // Picking single fields keeps the rest of the project's answer out of the library.
  const { id, slug, title, color, image_cover_url, is_template, owner, team } = projectAnswer(
    template,
    reader,
  )
  return {
    ...{ id, slug, title, color, image_cover_url, is_template, owner, team },
    description: template.template_description,
    tags: template.template_tags,
    icon: db.templateIcons.first(({ project_id }) => project_id === id)?.icon ?? 'magic',
    preview_media_url: template.template_preview_media_url,
  }
}

/**
 * A project without a locale counts as "en"; a request without one gets templates in any language.
 */
function published(call: Call<Reader>): StoredProject[] {
  const locale = call.optionalText('locale')
  return db.projects.where(
    (project) => isPublished(project) && (!locale || (project.template_locale ?? 'en') === locale),
  )
}

/**
 * Archived templates are left out, as are those that the reader may not open, even if the owner is
 * the reader's organization.
 */
const templatesOf = (reader: StoredUser, owner: StoredProject['owner']) =>
  db.projects
    .where(ownedBy(owner))
    .filter(({ is_template, is_archived }) => is_template && !is_archived)
    .filter((template) => canOpenProject(reader, template))
    .map(answerFor(reader))

openRoute('template_library.list_tags', 'GET', (call) =>
  [...new Set(published(call).flatMap(({ template_tags }) => template_tags))].sort(),
)

// The page is cut before the answers are built: seven templates make pages of three, three and
// one.
openRoute('template_library.list_templates', 'GET', (call) =>
  call.page(published(call), { perPage }).map(answerFor(call.user)),
)

// Without a limit the slice runs to the end.
openRoute('template_library.list_featured', 'GET', (call) =>
  published(call)
    .filter(({ template_tags }) => template_tags.some((tag) => tag === config.template_library_featured_tag))
    .slice(0, call.optionalNumber('limit') ?? undefined)
    .map(answerFor(call.user)),
)

route('template_library.list_used', 'GET', (call) => {
  // Reversed, so that the use stored last comes first.
  const uses = db.templateUses.where(({ user_id }) => user_id === call.user.id).reverse()
  // The set keeps the first of equal projects, which is the latest use: uses of 4, 7, 4 and 9 give
  // 9, 4, 7. Projects that no longer exist fall out. Permission is checked before the slice, so
  // the limit counts templates that can still be copied.
  return [...new Set(uses.flatMap(({ template_id }) => db.projects.get(template_id) ?? []))]
    .filter((template) => canCopyProject(call.user, template))
    .slice(0, call.optionalNumber('limit') ?? 10)
    .map(answerFor(call.user))
})

route('template_library.list_from_user', 'GET', ({ user }) =>
  templatesOf(user, { type: 'user', id: user.id }),
)
route('template_library.list_from_org', 'GET', (call) =>
  templatesOf(call.user, { type: 'org', id: orgIn(call).id }),
)
