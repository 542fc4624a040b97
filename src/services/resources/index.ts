import { cardResources } from './cards'
import { organizationResources } from './organizations'
import { projectResources } from './projects'
import { userResources } from './user'

/** Every action of the server, by resource. Paths are placed after "/api/1.0". */
export const resources = { ...userResources, ...projectResources, ...cardResources, ...organizationResources }
