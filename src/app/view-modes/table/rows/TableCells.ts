import { computed, shallowRef, type ShallowRef } from 'vue'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { canEditValue } from '@/app/attributes/widget/fieldRights'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { lookOf } from '@/app/card-view/tile/cardLook'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute, Card } from '@/services/records'
import type { CardSource } from '../../cardSource'
import type { TableColumn, TableHost } from '../tableHost'

/** What a column is for the cards of one type in one workspace. */
export interface Cell {
  field: Attribute
  /** Reads and writes it. */
  fieldSet: ModelAttributeGroup
  isEditable: boolean
  /** How many fields of that name these cards have, and where the one that shows comes from if there are several. */
  count: number
  source?: string
}

/** None where a card has no such field. */
type Cells = readonly (Cell | undefined)[]

/** The cells of the rows of a table. Thousands of cards are of a few kinds, so each kind is worked out once. */
export class TableCells {
  /** The one that had the focus last. An editor that is open hangs on it. */
  current?: HTMLElement | null

  private readonly editable = computed(() => this.source.canEditCards && !services.connectivity.offline)
  /** Changes when a label does, and not when a group only counts another card. */
  private readonly labels = computed(() =>
    live(services.cardGroupStore)
      .query()
      .toArray()
      .map(({ id, title, color, icon, is_archived }) => [id, title, color, icon, is_archived].join())
      .join(),
  )
  private readonly kinds = computed(() => {
    const { cardGroupTypeStore, cardModelStore, projectStore } = services
    for (const store of [cardGroupTypeStore, cardModelStore, projectStore]) live(store)
    void this.labels.value
    return { columns: this.host.columns, isEditable: this.editable.value, known: new Map<string, Cells>() }
  })
  private readonly fetched = new WeakMap<Card, { at: unknown; values: Map<number, ShallowRef<unknown>> }>()

  constructor(
    private readonly host: TableHost,
    private readonly source: CardSource,
  ) {}

  get areEditable(): boolean {
    return this.editable.value
  }

  of(card: Card): Cells {
    const { columns, isEditable, known } = this.kinds.value
    const kind = `${card.model_id} ${card.project_id} ${card.link?.project_id}`
    let cells = known.get(kind)
    if (!cells) known.set(kind, (cells = columns.map((column) => cellOf(card, column, isEditable))))
    return cells
  }

  /** The card, with the value of a field that the server computes when asked. It is asked again when the card changes. */
  withValue(card: Card, { field, fieldSet }: Cell): FieldOwner {
    const { attributeTypes, connectivity } = services
    if (!attributeTypes.get(field.type)?.statelessAsync || fieldSet.getObjAttribute(card, field)) return card
    let answers = this.fetched.get(card)
    if (!answers || answers.at !== card.updated_at) {
      this.fetched.set(card, (answers = { at: card.updated_at, values: new Map() }))
    }
    if (!answers.values.has(field.id) && !connectivity.offline) {
      const answer = shallowRef<unknown>()
      answers.values.set(field.id, answer)
      fieldSet.fetchAsyncValue(card, field, (value) => (answer.value = value))
    }
    const { id, name, type } = field
    return {
      ...card,
      attributes: [...card.attributes, { id, name, type, value: answers.values.get(id)?.value }],
    }
  }
}

function cellOf(card: Card, column: TableColumn, isRowEditable: boolean): Cell | undefined {
  const look = lookOf(card)
  const fields = column.fieldsOf(
    card,
    look.fields.map(({ id }) => id),
  )
  if (!fields.length) return
  const [field] = fields
  const project = services.projectStore.tryGetForCard(card)
  const fieldSet = new ModelAttributeGroup(project, look.model, [field])
  return {
    field,
    fieldSet,
    isEditable:
      isRowEditable && canEditValue({ project, attributeGroup: fieldSet, attribute: field, obj: card }),
    count: fields.length,
    source: fields.length > 1 ? column.sourceOf?.(field) : undefined,
  }
}
