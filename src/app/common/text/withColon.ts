import { _ } from '../translation'

/** A label and its colon, which French sets off by a space. */
export const withColon = (label: string): string => _('{label}:', { label })
