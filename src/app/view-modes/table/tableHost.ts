import type { OrderBy } from '@/app/card/store/cardUtils'
import type { MenuSpec } from '@/app/common/menu'
import type { Attribute, Card, Id, Project } from '@/services/records'

/** One field or context on a board; across workspaces, all that bear one name. */
export interface TableColumn {
  id: Id
  /** What the options of a view call it. Several columns of a board may have the same. */
  name: string
  label: string
  fields: readonly Attribute[]
  /** Those that a card has, given the ids of the fields of its type. The first one shows. */
  fieldsOf(card: Card, ids: readonly number[]): readonly Attribute[]
  /** Where one of several comes from. */
  sourceOf?(field: Attribute): string
}

/** What a table needs beside its cards. Whoever reads it follows its changes. */
export interface TableHost {
  /** Those that show, in their order. */
  readonly columns: readonly TableColumn[]
  /** The option that holds their widths. */
  readonly widthsKey: string
  /** The workspace whose fields and contexts can be changed from here just now. */
  readonly managed?: Project
  readonly board?: Card
  readonly canMoveColumns: boolean
  readonly hasColumnMenus: boolean
  moveColumns(names: string[]): void
  hideColumn(name: string): void
  /** `showEnd` brings the last column into sight, for one that comes when the menu has closed. */
  addColumnMenu(showEnd: () => void): MenuSpec
  /** Of all groups that have none of their own. Absent: columns order nothing. */
  readonly order?: { readonly by: OrderBy | undefined; toggle(by: OrderBy): void }
  readonly showsSums?: boolean
  readonly showsComments: boolean
  readonly showsChildren: boolean
  /** A click on a title that cannot be edited opens its card. */
  readonly opensByTitle?: boolean
}
