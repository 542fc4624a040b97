import type { GroupBySpec } from '../../src/services/records.ts'
import { db, type StoredProject } from '../db.ts'
import { createForm, settings } from './requestForms.ts'

/** What copied records are called now. */
export class Renamed extends Map<unknown, number> {
  /** The new id, or the old one of what both projects use. */
  readonly of = <Id>(id: Id): Id | number => this.get(id) ?? id
}

type Copied = Record<'fields' | 'models' | 'types' | 'logTypes' | 'cards' | 'groups', Renamed>

/** The copy has forms of its own, so that what is sent there lands in it. */
export function copyForms(source: StoredProject, copy: StoredProject, copied: Copied): Renamed {
  const { fields, models, types, cards, groups } = copied
  const forms = new Renamed()
  for (const form of db.requestForms.where(({ project_id }) => project_id === source.id)) {
    const { id } = createForm(copy, {
      name: form.name,
      ...Object.fromEntries(settings.map((name) => [name, form[name]])),
      card_model_id: models.of(form.card_model_id),
      add_to_parent_id: cards.get(form.add_to_parent_id) ?? null,
      add_card_to_group_id: groups.of(form.add_card_to_group_id),
      tracking_group_type_id: types.of(form.tracking_group_type_id),
      tracking_group_ids: form.tracking_groups.map((group) => groups.of(group.id)),
      fields: form.fields.map((field) => ({ ...field, attribute_id: fields.of(field.attribute?.id) })),
    })
    forms.set(form.id, id)
  }
  return forms
}

/** Views name records by ids in many places, also in the widgets of dashboards. */
export function copyViews(
  source: StoredProject,
  copy: StoredProject,
  { fields, types, logTypes, forms }: Copied & { forms: Renamed },
): void {
  const namedBy: Record<string, Renamed> = {
    formId: forms,
    requestFormId: forms,
    logsTypeId: logTypes,
    log_type_id: logTypes,
    group_type_id: types,
    group_by_attribute_id: fields,
    activeDatesAttrId: fields,
    active_date_attr_ids: fields,
  }
  const kinds: Record<string, Renamed> = { attribute: fields, group_type: types }

  function renamed(key: string, value: unknown): unknown {
    if (key in namedBy) return Array.isArray(value) ? value.map(namedBy[key].of) : namedBy[key].of(value)
    // Cards are ordered by a field, or by a context, which has a minus before its id.
    if (/_order$|^order_by$/.test(key) && value) {
      const order = value as { value: unknown }
      const by = Number(order.value)
      return { ...order, value: by < 0 ? -types.of(-by) : fields.of(order.value) }
    }
    // Charts are grouped by a text such as "attribute:12".
    const [, kind, id] = (typeof value === 'string' && /^(attribute|group_type):(\d+)$/.exec(value)) || []
    if (kind) return `${kind}:${kinds[kind].of(Number(id))}`
    const spec = value as GroupBySpec | null
    return spec?.type && spec.type in kinds ? { ...spec, id: kinds[spec.type].of(spec.id) } : value
  }

  for (const view of db.views.where(({ project_id, is_public }) => project_id === source.id && is_public)) {
    const copied = JSON.parse(JSON.stringify(view), renamed) as typeof view
    db.views.insert({ ...copied, project_id: copy.id, share_token: null })
  }
}
