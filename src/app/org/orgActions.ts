/*
 * Sends changes of organisations, their featured items and the user's own membership to the
 * server, then brings the stores into line. The methods prepare a request, pick a way of sending
 * it that suits its being repeated, and hand it to `write`, in most cases with a `save` step for
 * the answer. Updating, deleting and leaving also refresh the app context, without waiting for it.
 * A created organisation is only returned, not stored here.
 */
import { forgettable } from '@/app/common/records/forgettable'
import { sendAgain, sendOnce, sendRemoval, type Creation } from '@/app/common/records/sendOnce'
import { ifChanged, ifLeft, orAgain, quietly, write } from '@/app/common/records/write'
import { Injectable, services } from '@/app/registry'
import type { Send, SettingsOf } from '@/services/apiTypes'
import type { GroupedProjects, Org, OrgFeaturedItem, OrgMember } from '@/services/records'
import type { resources } from '@/services/resources'
import { Matchers, StoreNotFoundError } from '@/store'
import type { StoredOrg } from './orgStore'

declare module '@/app/registry' {
  interface Services {
    orgActions: OrgActions
  }
}

type OrgRef = { id: number }

/** What can be changed of an organisation. Pictures are files; null takes them away. */
type OrgChanges = Partial<
  Pick<
    Org & { default_guest_role_id: number | null; logo: Blob | null; image_cover: Blob | null },
    SettingsOf<typeof resources.organizations.update_org>
  >
>

/** Whether the file at an address of the server may be this one. Where it can't be read, it counts as another. */
async function isSameFile(url: string, file: File): Promise<boolean> {
  // Compares sizes, not contents: two files of 2048 bytes count as the same. That is why the
  // caller checks the name first.
  try {
    const answer = await fetch(services.baseUrl.absolute(url))
    return answer.ok && (await answer.blob()).size === file.size
  } catch {
    return false
  }
}

/** Writes organisations. Nothing changes here before the server has agreed. */
export class OrgActions extends Injectable(
  'appContext',
  'cardStore',
  'currentUser',
  'org_membersService',
  'organizationsService',
  'orgFeaturedItemStore',
  'orgMemberStore',
  'orgStore',
  'projectStore',
  'userService',
) {
  create(name: string): Promise<Org> {
    // Recognises the created organisation in the user's list: it has to be new and bear the
    // trimmed name, so " Lamps " is looked up as "Lamps". Empty organisations are asked for as
    // well, since a new one has no workspaces yet.
    const find: Creation<Org>['find'] = async (isNew) => {
      const listed = this.userService.list_projects_grouped.prepare({ with_empty_orgs: true })
      const { orgs } = await quietly<GroupedProjects>(listed.get)
      return orgs.map(([org]) => org).find((org) => isNew(org) && org.name === name.trim())
    }
    const { post } = this.organizationsService.create_org.prepare({ name })
    return write({ send: sendOnce(post, { makes: 'organisation', known: this.orgStore.query(), find }) })
  }

  update(org: OrgRef, changes: OrgChanges): Promise<StoredOrg> {
    const request = this.organizationsService.update_org.prepare({ ...changes, org_id: org.id })
    // The look-up compares the organisation on the server with the wanted changes, so an update
    // whose answer got lost can still be taken for saved. Where the store does not hold the
    // organisation, the bare reference stands in for the record to be replaced.
    return write({
      replaces: this.orgStore.tryGet(org.id) ?? org,
      send: request.put,
      lookUp: orAgain(
        ifChanged<StoredOrg>(this.organizationsService.get_org(org.id).get, changes),
        request.put,
      ),
      save: (data: StoredOrg) => {
        const stored = this.orgStore.loader().keep(data)
        // Not awaited, so the caller gets the stored record without waiting for the refresh.
        void this.appContext.refresh()
        return stored
      },
    })
  }

  /** Its workspaces go with it. */
  delete(org: OrgRef): Promise<void> {
    const request = this.organizationsService.delete_org.prepare({ org_id: org.id })
    return write({
      send: sendRemoval(request.delete),
      save: () => {
        // The cards are found by the ids of these projects, so they have to be removed while the
        // projects are still in the store.
        const projects = this.projectStore.scopedByOrg(org)
        this.cardStore.removeAll({ project_id: Matchers.any(projects.query().pluck('id')) })
        projects.removeAll()
        this.orgStore.removeAll({ id: org.id })
        void this.appContext.refresh()
      },
    })
  }

  /** Needs the members of the organisation, which its pages load. */
  leave(org: OrgRef): Promise<void> {
    return forgettable(this.endMembership(org))
  }

  addFeaturedItem(
    org: OrgRef,
    objectType: OrgFeaturedItem['type'],
    objectId: number,
  ): Promise<OrgFeaturedItem> {
    const request = this.organizationsService.add_featured_item.prepare({
      org_id: org.id,
      object_type: objectType,
      object_id: objectId,
    })
    return write({
      // What is featured already stays as it is.
      send: sendAgain(request.post),
      // The store finds the items of an organisation by `org_id`, so it is set here from the
      // reference.
      save: (data: OrgFeaturedItem) => this.orgFeaturedItemStore.upsert({ ...data, org_id: org.id }),
    })
  }

  /** For an upload. */
  featureFile({ id: org_id }: OrgRef, file: File): Send {
    const { add_featured_item, get_org } = this.organizationsService
    // The label joins the organisation and the file name, which keeps "7 plan.pdf" and "8
    // plan.pdf" apart.
    return sendOnce(add_featured_item.prepare({ org_id, file }).post, {
      makes: 'featured file',
      of: `${org_id} ${file.name}`,
      known: this.orgFeaturedItemStore.query(),
      find: async (isNew) => {
        const { featured_items } = await quietly<Org>(get_org(org_id).get)
        for (const item of featured_items ?? []) {
          // The cheap checks come first, so a file is fetched only for a new item of the right
          // name. If no item passes, the result is undefined.
          if (!isNew(item) || item.name !== file.name) continue
          if (await isSameFile(item.url, file)) return item
        }
      },
    })
  }

  deleteFeaturedItem(org: OrgRef, { id }: Pick<OrgFeaturedItem, 'id'>): Promise<void> {
    const request = this.organizationsService.remove_featured_item.prepare({ org_id: org.id, item_id: id })
    return write({
      send: sendRemoval(request.delete),
      save: () => void this.orgFeaturedItemStore.removeAll({ id }),
    })
  }

  private async endMembership(org: OrgRef): Promise<void> {
    const { appContext, currentUser } = this
    // The server removes by the id of the membership, not of the user, so the record is needed.
    // Without it the method throws before anything is sent.
    const member = this.orgMemberStore.scopedByOrg(org).getByUserId(currentUser.id)
    if (!member) throw new StoreNotFoundError(`The membership in organisation ${org.id} is not known`)
    const request = this.org_membersService.remove_member.prepare({ org_id: org.id, member_id: member.id })
    const place = this.organizationsService.get_org(org.id).get
    const members = this.org_membersService.list_members(org.id).get
    // Whether the user is gone is judged by the membership's id in the list of members.
    const lookUp = ifLeft(place, members, ({ id }: OrgMember) => id === member.id)
    // A refusal rejects here and skips what follows, so the focus stays on an organisation that
    // the user is still in.
    await write({ send: sendRemoval(request.delete, undefined, lookUp) })
    // Its pages can no longer be loaded.
    if (appContext.focus === 'org' && appContext.org?.id === org.id) appContext.unfocus()
    void appContext.refresh()
  }
}
