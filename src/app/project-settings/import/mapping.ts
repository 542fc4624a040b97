import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { isSameName, type FixedTarget, type MappingChoice } from './choices'
import type { MappingRequest, SourceField } from './importer'

export type FieldId = string | number

type Target = { type: 'ignore' | FixedTarget | 'context' | 'attribute'; name?: string; attr_type?: string }

/** By id of the source's field. */
export type ImportMapping = Record<string, Target>

interface MappingRow {
  id: FieldId
  label: string
  /** None: the field is ignored. */
  choice?: MappingChoice
  /** Of the context or field that is to be made. */
  newName: string
  newType: string
}

export const isNew = ({ choice }: MappingRow): boolean =>
  choice?.type === 'custom_attr' || choice?.type === 'custom_context'

/** Whether its values can tell which card a row is about. */
export function canBeKey({ choice }: MappingRow): boolean {
  if (!choice?.attr_type) return choice?.type === 'ref' || choice?.type === 'title'
  return !!services.attributeTypes.get(choice.attr_type)?.importKey
}

const isExisting = ({ type }: Pick<Target | MappingChoice, 'type'>) =>
  type === 'context' || type === 'attribute'

function targetOf({ choice, newName, newType }: MappingRow): Target {
  if (!choice) return { type: 'ignore' }
  const { type, name, attr_type } = choice
  if (type === 'custom_attr') return { type: 'attribute', name: newName, attr_type: newType }
  if (type === 'custom_context') return { type: 'context', name: newName }
  if (type === 'attribute') return { type, name, attr_type }
  return type === 'context' ? { type, name } : { type }
}

/** What becomes of each field of a source, while the user decides it. */
export class Mapping {
  readonly rows: MappingRow[]
  /** Null once the user wants no card updated: then only they choose a key. */
  updateField?: FieldId | null
  updateOnly = false
  private refField?: FieldId

  constructor(
    fields: readonly SourceField[],
    readonly choices: readonly MappingChoice[],
    private readonly isIntoExisting: boolean,
  ) {
    const special = choices.filter((choice) => !isExisting(choice) && !choice.type.startsWith('custom'))
    const candidates = isIntoExisting ? [...choices.filter(isExisting), ...special] : []
    this.rows = fields.map(([id, label]) => ({
      id,
      label,
      choice: candidates.find(({ name }) => isSameName(name, label)) ?? this.choiceOf('custom_attr'),
      newName: label,
      newType: 'text',
    }))
    const first = this.rows.find(({ id }) => String(id) === '0') ?? this.rows.at(0)
    if (first && !this.rowOf('title')) first.choice = this.choiceOf('title')
  }

  /** A mapping that was made for another number of fields is left alone. */
  apply(previous: ImportMapping): void {
    if (Object.keys(previous).length !== this.rows.length) return
    for (const row of this.rows) {
      const target = previous[row.id] as Target | undefined
      if (target) Object.assign(row, this.choose(target))
    }
  }

  /** To be called at first and after every change: a field that has become the reference is the key. */
  settleKey(): void {
    const known = this.refField
    this.refField = this.rowOf('ref')?.id
    if (this.isUpdate && !this.rows.some((row) => row.id === this.updateField && canBeKey(row)))
      this.updateField = undefined
    if (this.updateField === undefined && this.refField !== known) this.updateField = this.refField
  }

  get isUpdate(): boolean {
    return this.updateField != null
  }

  rowOf(type: MappingChoice['type']): MappingRow | undefined {
    return this.rows.findLast(({ choice }) => choice?.type === type)
  }

  get errors(): string[] {
    const errors: string[] = []
    const needsNoTitle = this.isUpdate && (!this.isIntoExisting || this.updateOnly)
    if (!this.rowOf('title') && !needsNoTitle) {
      errors.push(_('You must select one field to map to the title. The card title cannot be empty.'))
    }
    if (this.rows.some((row) => isNew(row) && !row.newName)) errors.push(_('Missing name for a new field'))
    return [...errors, ...this.collisions]
  }

  get request(): MappingRequest {
    return {
      mapping: Object.fromEntries(this.rows.map((row) => [row.id, targetOf(row)])),
      update_field: this.updateField ?? null,
      update_only: this.updateOnly,
    }
  }

  /** Of two values for one thing, the second would replace the first. */
  private get collisions(): Set<string> {
    const targets = this.rows.map(targetOf).filter((target) => isExisting(target) && target.name)
    const isSame = (a: Target, b: Target) => a.type === b.type && isSameName(a.name!, b.name!)
    const taken = targets.filter((one, index) => targets.findIndex((other) => isSame(one, other)) < index)
    return new Set(
      taken.map(({ name }) => _('“{name}” would be filled twice. Change one of the two.', { name })),
    )
  }

  private choose({ type, name = '', attr_type }: Target): Partial<MappingRow> {
    if (type === 'ignore') return { choice: undefined }
    if (!isExisting({ type })) return { choice: this.choiceOf(type) ?? this.choiceOf('title') }
    const choice = this.choices.find(
      (one) => one.type === type && one.name === name && (!attr_type || one.attr_type === attr_type),
    )
    if (choice) return { choice }
    return attr_type
      ? { choice: this.choiceOf('custom_attr'), newName: name, newType: attr_type }
      : { choice: this.choiceOf('custom_context'), newName: name }
  }

  private choiceOf(type: MappingChoice['type']): MappingChoice | undefined {
    return this.choices.find((choice) => choice.type === type)
  }
}
