/*
 * Builds the columns that an export can have, from fixed ones, contexts and fields. As all three
 * share one list, the form of the id tells them apart: a fixed column has an underscore and its
 * number, a context its negated id, a field its plain id.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Id, Project } from '@/services/records'

export interface ExportColumn {
  id: Id
  label: string
  /** What the server knows it by. */
  name: string
}

/**
 * The order counts, as the ids are numbered from it: 'id' is _1 and 'url' is _3. A column inserted
 * in between would shift the ids after it.
 */
const fixedColumns = () => ({
  id: _('ID'),
  'card ref': _('Card ref'),
  url: _('URL'),
  'parent id': _('Parent ID'),
  'created at': _('Creation date'),
  'created by': _('Created by'),
  'is link': _('Is link?'),
  'link id': _('Link ID'),
  title: _('Title'),
  'full title': _('Full title'),
  'is archived': _('Is archived?'),
  'nb children': _('Number of children'),
  'nb finished children': _('Number of finished children'),
  state: _('State'),
  'nb comments': _('Number of comments'),
  'image cover url': _('Image cover URL'),
  'past groups': _('Past groups'),
  model: _('Type name'),
})

const fieldsOfProject = (project: Project) =>
  services.cardModelStore
    .scopedByEnabled(project)
    .getAttributesFromModels(undefined, true)
    .map(([field]) => field)

/** What all cards have, then the contexts, then the fields; each name once. */
export function exportColumns(project: Project): ExportColumn[] {
  const contexts = services.cardGroupTypeStore
    .scopedByEnabled(project, false)
    .query()
    .sortBy('name')
    .toArray()
  // Of equal names the first stays: a field 'title' gives way to the fixed column, but 'Title' is
  // kept, as case counts.
  return [
    ...Object.entries(fixedColumns()).map(([name, label], index) => ({ id: `_${index + 1}`, label, name })),
    ...contexts.map(({ id, name }) => ({ id: -id, label: name, name })),
    ...fieldsOfProject(project).map(({ id, name }) => ({ id, label: name, name })),
  ].filter((column, index, all) => all.findIndex(({ name }) => name === column.name) === index)
}
