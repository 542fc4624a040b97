import { openClient } from '@/app/card/cardActions/testClient'
import type { MenuConfig, MenuItemSpec } from '@/app/common/menu'
import type { Id, PermissionAction, PermissionObject } from '@/services/records'

type Right = [object: PermissionObject, action: PermissionAction, id?: Id]

/** A client with the menus of groups and card types, on the main board of the sample workspace. */
export async function openMenus() {
  const client = await openClient('ada', 'spring-launch')
  await Promise.all([import('../withCards'), import('@/app/card-models/withCards')])
  const { replaceService } = await import('@/app/registry')
  const { services, project } = client
  const { cardGroupStore, cardGroupTypeStore, cardStore, projectStore } = services
  const board = project.top_level_card
  replaceService('cardBatchEditMenuFactory', { getItems: () => [{ label: 'Any batch' }] })
  const holds = (least: number) => (org?: { permission?: number | null }) => (org?.permission ?? 0) >= least
  Object.assign(services.currentUser, {
    is_morvane_admin: false,
    isMemberOf: holds(1),
    isManagerOf: holds(2),
  })
  Object.assign(services.boardContext, { isActiveProject: () => true })

  const group = (title: string) => cardGroupStore.query({ title }).first()!
  return {
    ...client,
    board,
    group,
    type: (name: string) => cardGroupTypeStore.query({ name }).first()!,
    cardIn: (title: string) => cardStore.scopedByParentAndGroup(board, group(title), false).query().first()!,
    /** The client believes that these are all the rights of the user. */
    allowOnly: (...rights: Right[]) => {
      const user_permissions = rights.map(([object_type, action, id]) => ({
        object_type,
        actions: [action],
        project_id: project.id,
        object_id: id ?? null,
      }))
      projectStore.update(project, { user_permissions })
    },
  }
}

export function itemsOf(config: unknown): MenuItemSpec[] {
  const content = config as MenuConfig<MenuItemSpec>
  return typeof content === 'function' ? itemsOf(content()) : content
}

export const labelsOf = (items: MenuItemSpec[]): string[] =>
  items.flatMap((item) => (item === '--' ? [] : (item.label ?? item.placeholder ?? [])))

export const row = (items: MenuItemSpec[], text: string): MenuItemSpec =>
  items.find(({ label, placeholder }) => (label ?? placeholder) === text)!

/** Does with an item what its kind is for: a click, a submitted text, a choice or a tick. */
export function use(item: MenuItemSpec, ...values: unknown[]): unknown {
  const act = item.submit ?? item.select ?? item.toggle ?? item.action
  return (act as (...values: unknown[]) => unknown)(...values)
}
