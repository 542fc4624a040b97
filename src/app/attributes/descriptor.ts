import type { DropConfig } from '@/app/common/drops'
import type { MenuItemSpec } from '@/app/common/menu'
import type { Services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Attribute, Card, CardModel, FieldTypeName, FieldValue, Project } from '@/services/records'
import type { Off } from '@/store'
import type { AttributeGroup } from './AttributeGroup'
import type { FieldComponent, FieldPlace } from './fieldComponents'
import type { ReprComponent, ReprWidget } from './representation/reprWidget'
import type { WidgetOptions } from './widgetOptions'

/** A record whose values field sets read and write: a card, a log entry, a form's answers. */
export interface FieldOwner {
  attributes?: FieldValue[]
}

type Entry = FieldValue | undefined

/**
 * What a type of fields can do and how it treats values. An absent member means no, or the ordinary way. Texts are
 * translated whenever they are read.
 */
export interface AttributeTypeDescriptor<Name extends FieldTypeName = FieldTypeName> {
  name: Name
  title: string
  description?: string
  icon?: string
  /** The label of a category in which the type is offered. */
  category?: string
  /** Offered on the first level of the menu for new fields. */
  important?: boolean
  /** No longer offered for new fields. */
  hidden?: boolean
  /** Where the type can be chosen for new fields; everywhere when absent. */
  availableFor?: readonly string[]
  /** The type that fields made under this name have, and their first options. */
  alias?: FieldTypeName
  aliasOptions?: Record<string, unknown>

  groupable?: boolean
  sortable?: boolean
  filterable?: boolean
  /** Offered by the batch menu. */
  batchable?: boolean
  /** Automations can set the field. */
  copyable?: boolean
  canHaveDefaultValue?: boolean
  /** What a field without a value stands for; with `defaultValueIsUngrouped`, such cards are grouped by it. */
  defaultValue?: unknown
  defaultValueIsUngrouped?: boolean
  /** The value is a list of items. */
  arrayValue?: boolean
  /** The value follows from the card itself and is not among its field values. */
  noAttributeValue?: boolean
  /** The value is never held: the server is asked for it each time. */
  statelessAsync?: boolean
  /** Values can only be edited while the field's `valid_options` is true. */
  requireValidOptions?: boolean
  /** Imports never fill the field. */
  notConvertible?: boolean
  /** Its values can tell an import which card a row is about. */
  importKey?: boolean
  isFile?: boolean
  /** A layout element or a button, which holds no value. */
  decorative?: boolean

  // How values are edited
  /** In the field grid. Without one, the value shows as it does in a table. */
  widgetDirective?: FieldComponent
  widgetBreakline?: boolean
  widgetHideAttributeName?: boolean
  widgetOptions?: WidgetOptions
  getWidgetOptions?: (field: Attribute) => WidgetOptions
  /** In a drop; `widgetDirective` when absent. */
  editorDirective?: FieldComponent
  /** With `async`, the editor itself says when it is ready. `inCell`: a line of text, which fits into a cell. */
  editorOptions?: { async?: boolean; inCell?: boolean }
  /** In forms; `widgetDirective` when absent. */
  formDirective?: FieldComponent
  /** Opens an editor of the type's own in place of the drop. From a menu it has no target. */
  editorOpener?: (
    editing: FieldEditing,
    place: { target?: HTMLElement; screen: Screen; dropConfig?: DropConfig },
  ) => void

  // How values are shown
  reprComponent?: ReprComponent
  getReprWidgets?: (object: FieldOwner, entry: Entry, field: Attribute) => ReprWidget[]
  /** What a click on a clickable widget does. */
  reprClickAction?: (object: FieldOwner, entry: Entry, field: Attribute) => void
  /** Replaces the ordinary answer to clicks on a representation. */
  setReprEventListeners?: (
    element: HTMLElement,
    screen: Screen,
    fields: AttributeGroup,
    field: Attribute,
    object: FieldOwner,
    editable?: boolean,
  ) => Off

  // Values
  /** What the object holds after `value` was set, before the server has answered. */
  formatLocalValue?: (value: unknown, held: unknown) => unknown
  formatValueToServer?: (value: unknown, field: Attribute) => unknown
  formatValueItemToServer?: (item: unknown, field: Attribute) => unknown
  formatValueFromAutoAction?: (stored: unknown) => unknown
  /** Puts an item into the held list, in place; at its end when absent. */
  appendValue?: (held: unknown[], item: unknown) => void
  /** Takes an item out of the held list, in place. */
  popValue?: (held: unknown[], item: unknown) => void
  compare?: (a: FieldOwner, entryOfA: Entry, b: FieldOwner, entryOfB: Entry, field: Attribute) => number
  /** Whether an entry holds a value, or the title of a group of values. */
  equals?: (entry: FieldValue, value: unknown) => boolean

  // Filters, groups and sums
  /** Menu items that add a term to a query. Without a project, of the field only its name is known. */
  getFilters?: (
    project: Project | null,
    field: Pick<Attribute, 'name'> & Partial<Attribute>,
    append: (term: string) => void,
  ) => MenuItemSpec[]
  /** Fills an empty group store with one group for each value; the answer stops following changes. */
  fillCardGroupByStore?: (
    board: Card | null,
    model: CardModel,
    field: Attribute,
    store: Services['cardGroupStore'],
  ) => Off | void
  /** Whether a card can be in several of these groups. */
  isGroupByStoreAppendable?: (field: Attribute) => boolean
  /** A choice of the field as a query term and its label. */
  groupByChoiceFormatter?: (choice: unknown) => [term: string, label: string]
  /** Present on numeric types. */
  aggregates?: Record<'sum' | 'min' | 'max', (values: unknown[]) => unknown>
}

/** What an editor in a drop works on. */
export interface FieldEditing extends FieldPlace {
  value?: unknown
  attributeEditable?: boolean
  onDone?: () => void
}
