/*
 * Builds the whole sample in one pass. People come first, organizations need them and workspaces
 * need both; the three together form the Sample that the later steps read and add to.
 */
import { addCards } from './cards.ts'
import { addConnections } from './connections.ts'
import { addHub } from './hub.ts'
import { addInbox } from './inbox.ts'
import { addOlderWorkspace } from './olderWorkspace.ts'
import { addOrganizations } from './organizations.ts'
import { addParts } from './parts.ts'
import { addPeople, type People } from './people.ts'
import { addTemplates } from './templates.ts'
import { addViews } from './views.ts'
import { addWorkspaces } from './workspaces.ts'

/** What the sample's cards are made for and by. */
export interface Sample {
  people: People
  orgs: ReturnType<typeof addOrganizations>
  projects: ReturnType<typeof addWorkspaces>
}

export function fillWithSample(): void {
  const people = addPeople()
  const orgs = addOrganizations(people)
  const sample: Sample = { people, orgs, projects: addWorkspaces(people, orgs) }
  addCards(sample)
  // Must come before addViews, which groups the board of the parts workspace by the shelves made
  // here.
  addParts(sample)
  addViews(sample)
  addConnections(sample)
  addOlderWorkspace(sample)
  addTemplates(sample)
  addHub(sample)
  addInbox(sample)
}
