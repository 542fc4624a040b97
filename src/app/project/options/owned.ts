import type { WidgetSettings } from '@/app/common/options'
import { services, type Services } from '@/app/registry'
import type { CardGroupType } from '@/services/records'

/** Loads the group types of the workspace, or else of the organisation. */
export async function groupTypesOf(
  { project, org }: WidgetSettings,
  ofFieldsToo: boolean,
): Promise<CardGroupType[]> {
  const { cardGroupTypeStore: store } = services
  if (project) {
    await store.loader().loadAllForProject(project)
    return store.scopedByEnabled(project, ofFieldsToo).query().toArray()
  }
  if (!org) return []
  await store.loader().loadAllForOrg(org)
  return store.scopedByOrg(org, ofFieldsToo).query().toArray()
}

/** Loads the card types of the workspace, or else of the organisation. */
export async function cardTypesOf({
  project,
  org,
}: WidgetSettings): Promise<Services['cardModelStore'] | undefined> {
  const { cardModelStore: store } = services
  if (project) {
    await store.loader().loadAllEnabledForProject(project)
    return store.scopedByEnabled(project)
  }
  if (!org) return undefined
  await store.loader().loadAllForOrg(org)
  return store.scopedByOrg(org)
}
