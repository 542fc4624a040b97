import type { Card, FilterScope, OwnerRef, Project } from '@/services/records'

/** What an option stores, what stands for it, and the heading that it is listed under. */
export type OptionChoice = [value: string | number, label: string, group?: string]

/** How an option names a record. Searches know records by their name alone. */
export interface RecordRef {
  id?: string | number | null
  name?: string
}

/** Where a form stands. */
export interface OptionsContext {
  org?: (Pick<OwnerRef, 'id'> & Partial<OwnerRef> & { name?: string; slug?: string }) | null
  project?: Project | null
  card?: Card | null
}

/** The `widget_options` of a spec, with the context of its form. */
export interface WidgetSettings extends OptionsContext {
  /** With `filter_scopes`: the search that a report covers, when that is not one workspace. */
  filter?: string | null
  filter_scopes?: FilterScope[] | null
  /** Each names another option, whose value stands here under that name. */
  group_type_from?: string
  group_by_from?: string
  [setting: string]: unknown
}

/** What the form gives every widget, beside the option's value as `v-model`. */
export interface OptionWidgetProps<Own = object> {
  options: WidgetSettings & Own
  isRequired?: boolean
  isDisabled?: boolean
}

export interface ChoiceListProps {
  items: readonly OptionChoice[]
  isRequired?: boolean
  isDisabled?: boolean
}

/** The choices by heading, each heading where it first appears. */
export function byGroup(choices: readonly OptionChoice[]): [group: string, choices: OptionChoice[]][] {
  const groups = new Map<string, OptionChoice[]>()
  for (const choice of choices) {
    const name = choice[2] ?? ''
    if (!groups.get(name)?.push(choice)) groups.set(name, [choice])
  }
  return [...groups]
}
