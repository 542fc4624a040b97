/*
 * Turns one question of a form into an input or select, and its answer into a string. `render`
 * only sets defaults, so what the user enters lives in the element until `read` takes it from
 * there; `validate` and `clean` work on that string alone.
 */
import { h, type VNode } from 'vue'
import { _ } from '../../translation'

export interface FieldOptions {
  /** Shows as the placeholder. */
  label: string
  value?: string | number | null
  required?: boolean
  /** Answers what is wrong with a value. */
  validate?: (value: string) => string | undefined
  clean?: (value: string) => string
}

/** One question of a prompt. */
export abstract class Field<Options extends FieldOptions = FieldOptions> {
  constructor(readonly options: Options) {}

  abstract render(): VNode

  read(input: HTMLInputElement | HTMLSelectElement): string {
    return input.value.trim()
  }

  validate(value: string): string | undefined {
    // An empty optional value still goes to the validator of the options.
    return !value && this.options.required ? _('Required field') : this.options.validate?.(value)
  }

  clean(value: string): string {
    // A cleaned value of '' stands; only a missing one falls back to `value`.
    return this.options.clean?.(value) ?? value
  }
}

export class TextField extends Field {
  render(): VNode {
    const { label, value } = this.options
    return h('input', { type: 'text', placeholder: label, defaultValue: value ?? '', autocomplete: 'off' })
  }
}

export class SelectField extends Field<
  FieldOptions & { options: { value: string | number; label: string }[] }
> {
  render(): VNode {
    // Compared as text, so the value 3 chooses the option '3'.
    const chosen = String(this.options.value)
    return h(
      'select',
      this.options.options.map(({ value, label }) =>
        h('option', { value, defaultSelected: String(value) === chosen }, label),
      ),
    )
  }
}
