/*
 * Keeps the files, workspaces and request forms that an organisation features. Adding goes through
 * feature(), which gives back the row held for the same object or inserts one; the list later
 * reads the names of workspaces and forms afresh. Both routes demand manager level. For a request
 * form, the row and the form's own featured flag are set and cleared together.
 */
import type { OrgFeaturedItem, StoredFile } from '../../src/services/records.ts'
import { db, type StoredOrg, type StoredProject } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { Refusal } from '../refusal.ts'
import { demandOrgLevel, Level } from '../rights.ts'
import { route } from '../routes.ts'
import { orgIn } from './answers.ts'
import { ownedBy, type Owned } from '../ownedBy.ts'

/**
 * Copies the named fields alone, which keeps org_id and object_id out of the answer.
 */
const featuredAnswer = ({ id, type, name, url, object }: OrgFeaturedItem): OrgFeaturedItem => ({
  id,
  type,
  name,
  url,
  object,
})

/** What is featured already stays as it is. */
const feature = (org: StoredOrg, object_id: number, item: Omit<OrgFeaturedItem, 'id'>) =>
  db.featuredItems.first(
    (held) => held.org_id === org.id && held.type === item.type && held.object_id === object_id,
  ) ?? db.featuredItems.insert({ ...item, org_id: org.id, object_id })

export const featureFile = (org: StoredOrg, { id, name, url, mimetype }: StoredFile) =>
  feature(org, id, { type: 'file', name, url, object: { mimetype } })

export const featureProject = (org: StoredOrg, { id, title, slug }: StoredProject) =>
  feature(org, id, { type: 'project', name: title, url: `/p/${slug}` })

/** Workspaces and forms go by their present names, and are left out once the organisation no longer has them. */
export const featuredItemsOf = (org: StoredOrg): OrgFeaturedItem[] =>
  db.featuredItems
    .where(({ org_id }) => org_id === org.id)
    .flatMap((item) => {
      if (item.type === 'file') return featuredAnswer(item)
      const thing = (item.type === 'project' ? db.projects : db.requestForms).get(item.object_id)
      // The row itself stays in the table: if the workspace or form comes back to the
      // organisation, it is listed again.
      if (!thing || !ownedBy(org)(thing)) return []
      return featuredAnswer({ ...item, name: 'title' in thing ? thing.title : thing.name })
    })

function demandOwned<Thing extends Owned>(org: StoredOrg, thing: Thing): Thing {
  if (ownedBy(org)(thing)) return thing
  throw new Refusal(404, 'This team has no such item')
}

route('organizations.add_featured_item', 'POST', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.manager)
  // An upload wins: object_id and object_type are then not read.
  const [file] = call.files
  if (file) return featuredAnswer(featureFile(org, storeFile(file, null)))
  const id = call.number('object_id')
  // Any type but 'request_form' is taken as a workspace.
  if (call.text('object_type') !== 'request_form') {
    return featuredAnswer(featureProject(org, demandOwned(org, db.projects.need(id))))
  }
  const form = demandOwned(org, db.requestForms.need(id))
  form.featured = true
  return featuredAnswer(feature(org, id, { type: 'request_form', name: form.name, url: `/f/${form.slug}` }))
})

route('organizations.remove_featured_item', 'DELETE', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.manager)
  const item = db.featuredItems.need(call.number('item_id'))
  if (item.org_id !== org.id) throw new Refusal(404, 'This team has no such item')
  // The form may be gone by now; delete on the optional chain then does nothing, and the row is
  // still removed below.
  if (item.type === 'request_form') delete db.requestForms.get(item.object_id)?.featured
  db.featuredItems.delete(item.id)
})
