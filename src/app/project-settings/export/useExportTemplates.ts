/*
 * Holds the export templates of a workspace in a shallow ref, which starts loading as soon as the
 * composable is called. Saving and removing change the list only when their write is done, so it
 * does not run ahead of the server.
 */
import { shallowRef } from 'vue'
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { ExportTemplate, Project } from '@/services/records'

/** The formats and columns that a workspace has saved under a name. */
export function useExportTemplates({ id: project_id }: Project) {
  const { project_export_templatesService: service, swalService } = useServices()
  const templates = shallowRef<ExportTemplate[]>([])

  void write<ExportTemplate[]>({
    send: service.list_templates.prepare({ project_id }).get,
    done: (all) => (templates.value = all),
  })

  function save(
    settings: Pick<ExportTemplate, 'format' | 'attributes'>,
    done: (saved: ExportTemplate) => void,
  ) {
    // The known templates are read when the name has been entered, not when saving was asked for,
    // so the list is as recent as it can be.
    void swalService.requiredInput('Choose a name for this template:', (name) =>
      write<ExportTemplate>({
        send: sendOnce(service.create_template.prepare({ project_id, name, ...settings }).post, {
          makes: 'export template',
          of: project_id,
          known: templates.value,
          find: foundIn<ExportTemplate>(service.list_templates(project_id).get, { name, ...settings }),
        }),
        done: (saved) => {
          // A new array is assigned because a shallow ref does not react to a push.
          templates.value = [...templates.value, saved]
          done(saved)
        },
      }),
    )
  }

  function remove({ id: template_id }: ExportTemplate) {
    void write({
      send: sendRemoval(service.delete_template.prepare({ project_id, template_id }).delete),
      // Filters the list as it is by then, so a template saved during the removal stays.
      done: () => (templates.value = templates.value.filter(({ id }) => id !== template_id)),
    })
  }

  return { templates, save, remove }
}
