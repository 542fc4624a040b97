/*
 * Lists, stores and deletes the export templates of one workspace. Each route first finds the
 * project through `exportedId`, so the EXPORT_DATA right is demanded before a template is read or
 * written.
 */
import type { Call } from '../call.ts'
import { db } from '../db.ts'
import { Refusal } from '../refusal.ts'
import { route } from '../routes.ts'
import { projectAllowing } from './answers.ts'

function exportedId(call: Call): number {
  const project = projectAllowing(call, 'EXPORT_DATA')
  return project.id
}

route('project_export_templates.list_templates', 'GET', (call) => {
  const id = exportedId(call)
  return db.exportTemplates.where(({ project_id }) => project_id === id)
})

route('project_export_templates.create_template', 'POST', (call) => {
  const project_id = exportedId(call)
  const name = call.nameOf('A template')
  const attributes = call.list('attributes').map(String)
  return db.exportTemplates.insert({ project_id, name, format: call.text('format'), attributes })
})

route('project_export_templates.delete_template', 'DELETE', (call) => {
  const project_id = exportedId(call)
  const template = db.exportTemplates.get(call.number('template_id'))
  // The id was looked up among the templates of all projects, so the project has to be compared
  // too. An unknown id gives undefined here and ends in the same 404.
  if (template?.project_id !== project_id) throw new Refusal(404, 'There is no such export template')
  db.exportTemplates.delete(template.id)
})
