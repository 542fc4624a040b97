/*
 * Builds a toolbar button whose menu lists the markers of e-mail templates and writes the chosen
 * one into the text. The menu fetches the markers itself and keeps them in a variable that its
 * entries are made from.
 */
import type { EditorView } from 'prosemirror-view'
import { tallMenu } from '@/app/common/drops'
import type { MenuSpec } from '@/app/common/menu'
import { RichTextMenuItem, type EditorData, type ToolbarItem } from '@/app/common/rich-text'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { TemplateMarker } from '@/services/records'

function markerMenu(view: EditorView, projectId?: number): MenuSpec {
  let markers: TemplateMarker[] = []
  function insert(name: string): void {
    // Replaces the selection, if there is one. A marker named city is written as {{city}}.
    view.dispatch(view.state.tr.insertText(`{{${name}}}`))
    view.focus()
  }
  return {
    // The inner function reads the list when it is called, so it finds what has been fetched
    // since.
    config: () => () => markers.map(([label, name]) => ({ label, action: () => insert(name) })),
    options: {
      title: _('Insert template marker'),
      // Loaded is called after a failure as well, which leaves the list as it was.
      fetchData: (loaded) =>
        services.emailing_templatesService
          .list_template_markers(projectId)
          .get<TemplateMarker[]>()
          .then(({ data }) => (markers = data))
          .then(loaded, loaded),
    },
  }
}

export const RichTextEmailTemplateMarkersToolbarItem = (
  _screen: Screen,
  { project_id }: EditorData,
): ToolbarItem =>
  RichTextMenuItem({
    title: _('Insert template marker'),
    icon: 'tags',
    dropConfig: tallMenu,
    getMenu: (view) => markerMenu(view, project_id),
  })
