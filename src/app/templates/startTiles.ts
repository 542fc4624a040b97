import { _ } from '@/app/common/translation'
import type { CreatorWishes } from '@/app/project-settings/create/creation'
import { services } from '@/app/registry'

/** What a tile of the library shows. */
export interface TileLook {
  title: string
  description?: string | null
  icon?: string
  color?: string | null
  image_cover_url?: string | null
}

export interface StartTile extends TileLook {
  wishes: CreatorWishes
}

/** The ways to begin without a template: empty in one of the view modes, or with an import. */
export const startTiles = (): StartTile[] => [
  ...services.projectViewModes
    .get()
    .filter(({ showInTemplateLibrary }) => showInTemplateLibrary)
    .map(({ name, title, icon, description }) => ({
      title,
      icon,
      description,
      color: '#b3ecd2',
      wishes: { defaultViewMode: name },
    })),
  {
    title: _('Import from spreadsheet'),
    icon: 'file-excel-o',
    description: _('Import from XSLX, CSV and ODT files'),
    color: '#b3ece4',
    wishes: { importer: 'spreadsheet' },
  },
  {
    title: _('Import from other apps'),
    icon: 'cloud-download',
    description: _('Import your existing projects from third party apps'),
    color: '#b3ece4',
    wishes: { importer: '1' },
  },
]
