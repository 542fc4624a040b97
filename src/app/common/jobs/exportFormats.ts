/*
 * Offers the formats of an export as an `ExtensionList`, and adds its type to the registry's
 * `Services`.
 */
import { ExtensionList } from '../extensionList'
import { _ } from '../translation'

declare module '@/app/registry' {
  interface Services {
    exportFormats: ReturnType<typeof makeExportFormats>
  }
}

export interface ExportFormat {
  /** What the server calls it. */
  name: string
  title: string
  /** Whether the fields to export can be chosen. */
  attributes: boolean
  /**
   * Independent of `attributes`: `jsontab` lets the fields be chosen and yet is false here,
   * whereas `xlsx`, `ods` and `csv` are true in both.
   */
  tabular: boolean
}

export const makeExportFormats = () =>
  new ExtensionList((): ExportFormat[] => [
    { name: 'xlsx', title: 'Excel', attributes: true, tabular: true },
    { name: 'ods', title: 'OpenOffice Calc', attributes: true, tabular: true },
    { name: 'csv', title: 'CSV', attributes: true, tabular: true },
    { name: 'json', title: 'JSON', attributes: false, tabular: false },
    { name: 'jsontab', title: _('Tabular JSON'), attributes: true, tabular: false },
  ])
