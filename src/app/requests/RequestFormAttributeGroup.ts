import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { loadChoices, type OnChoices } from '@/app/attributes/loadChoices'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { services } from '@/app/registry'
import type { Attribute, RequestForm, RequestFormField } from '@/services/records'

/** The fields of a form. They bear the ids of the form's fields, not those of the card fields behind them. */
class RequestFormAttributeGroup extends AttributeGroup {
  constructor(
    readonly requestForm: RequestForm,
    fields?: Iterable<Attribute>,
  ) {
    super(fields)
  }

  override getAttributeChoices(_object: FieldOwner, field: Attribute, done: OnChoices): void {
    const request = services.request_formService.list_field_choices.prepare({
      request_form_id: this.requestForm.id,
      field_id: field.id,
    })
    loadChoices(request.get, done)
  }
}

function definitionsOf(field: RequestFormField, position: number): Attribute[] {
  const { id = 0, type, label = '', description, required, attribute } = field
  if (type === 'text') return [{ type: 'statictext', id: 0, name: description ?? '', position }]
  if (type === 'header') return [{ type: 'header', id: 0, name: label, position }]
  const question = { id, name: label, description, required, position }
  if (type === 'title') return [{ type: 'text', ...question }]
  if (type !== 'attribute' || !attribute) return []
  // Where a field stands on cards says nothing about its place here.
  return [{ ...attribute, ...question, container: null, model_is_base: false }]
}

export const formToAttributeGroup = (form: RequestForm): RequestFormAttributeGroup =>
  new RequestFormAttributeGroup(form, (form.fields ?? []).flatMap(definitionsOf))
