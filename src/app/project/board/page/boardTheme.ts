import { TinyColor } from '@ctrl/tinycolor'
import {
  darken,
  darkenColor,
  getReadableTransparentColor as veil,
  lighten,
  safeColor,
} from '@/app/common/colors'
import type { Theme } from '@/app/common/colors/stylesheetService'
import type { Services } from '@/app/registry'
import type { Project } from '@/services/records'
import { isBoardRoute } from '../../boardLinks'
import './boardTheme.css'

/** The shades of a workspace's colour, for what lies around and above its board. */
const boardTheme = ({ wrappercls, color, textColor }: Theme): string => `.${wrappercls} {
  --theme: ${color};
  --theme-text: ${textColor};
  --theme-veil: ${veil(color, 0.1, 0.05)};
  --theme-clear: ${lighten(color, 10)};
  --theme-shade-20: ${darken(color, 20)};
  --theme-dark-40: ${darkenColor(color, 40)};
}`

export const colorOf = ({ color, owner }: Project) => safeColor(color) ?? safeColor(owner.color)

/** The class for the page as a whole, whose stylesheet is made when the colour is first needed. */
export function boardThemeClass(project: Project, { stylesheetService }: Services): string {
  const color = colorOf(project)
  if (!color) return 'board-theme-default'
  return stylesheetService.createTheme(`board-theme-${new TinyColor(color).toHex()}`, color, boardTheme)
}

/** The page has the colour of the workspace before it has loaded, if this device knows it. */
export function colorBoardsEarly({ interfaceTheme, projectStore, router }: Services): void {
  router.beforeEach(({ name, params }) => {
    if (!isBoardRoute(name)) return
    const project = projectStore.query({ slug: String(params.projectId) }).first()
    if (project) interfaceTheme.setPageColor(colorOf(project), !project.color)
  })
}
