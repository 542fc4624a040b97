export interface Identified {
  id: number | string
}

export interface AdminTableColumn<Row, Property extends keyof Row = keyof Row> {
  title: string
  /** The field that is shown, and the key by which the server sorts. */
  property: Property & string
  format?(value: Row[Property], row: Row): string | undefined
  tooltip?(value: Row[Property], row: Row): string | undefined
  link?(value: Row[Property], row: Row): string
  click?(value: Row[Property], row: Row): void
  sortable?: boolean
}

/** Each knows the type of its own field. */
export type Columns<Row> = { [Property in keyof Row]-?: AdminTableColumn<Row, Property> }[keyof Row][]

export interface AdminTableAction<Row> {
  title: string
  icon?: string
  /** Gets the selected rows, or the one whose button was pressed. `done` loads the page again. */
  action(rows: Row[], done: () => void): void
}

export interface AdminTablePage<Row> {
  results: Row[]
  next_page: number | null
  prev_page: number | null
  nb_pages: number
  total: number
}

export interface TableQuery {
  filter: string
  sort_by: string | null
  sort_asc: boolean
}

/** Rejects after the user has heard of the failure. */
export type Loader<Row> = (query: TableQuery & { page: number }) => Promise<AdminTablePage<Row>>
