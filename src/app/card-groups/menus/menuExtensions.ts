import { ExtensionList } from '@/app/common/extensionList'
import type { AddedMenuItem } from '@/app/common/menu/addedItems'
import type { CardGroup } from '@/services/records'

/** What plug-ins add to the actions of a group. */
export const groupActionMenuActions = new ExtensionList<AddedMenuItem<CardGroup>[]>(() => [])
