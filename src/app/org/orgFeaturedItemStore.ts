/*
 * Holds the featured items of organisations and gives them an icon whenever the store formats
 * them, fixed for workspaces and request forms and otherwise taken from the file type.
 */
import { withServices } from '@/app/registry'
import type { OrgFeaturedItem } from '@/services/records'
import { Store } from '@/store'

interface StoredItem extends OrgFeaturedItem {
  icon?: string
}

/** What organisations show on their front pages. */
export class OrgFeaturedItemStore extends withServices(Store<StoredItem>, 'fileTypes') {
  override typeName = 'orgFeaturedItem'
  override enableLocalStorage = false

  override format(item: StoredItem): StoredItem {
    item.icon = this.iconOf(item)
    return item
  }

  scopedByOrg(org: { id: number }): this {
    return this.scoped({ org_id: org.id })
  }

  private iconOf({ type, object }: StoredItem): string | undefined {
    if (type === 'project') return 'bi-columns-gap'
    if (type === 'request_form') return 'mvfi-form'
    // The first matching pattern wins. Without a mimetype, or without a match, there is no icon.
    const mimetype = object?.mimetype
    return mimetype ? this.fileTypes.find(([pattern]) => pattern.test(mimetype))?.[1] : undefined
  }
}
