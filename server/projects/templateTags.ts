/*
 * Lists the tags of library projects, sorted and without repeats, for one locale if given;
 * projects without a locale count as "en".
 */
import { db } from '../db.ts'
import { openRoute } from '../routes.ts'

openRoute('template_library.list_tags', 'GET', (call) => {
  const locale = call.optionalText('locale')
  const published = db.projects.where(
    (project) =>
      project.include_in_template_library && (!locale || (project.template_locale ?? 'en') === locale),
  )
  return [...new Set(published.flatMap(({ template_tags }) => template_tags))].sort()
})
