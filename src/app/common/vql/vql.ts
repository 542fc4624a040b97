import { Injectable } from '@/app/registry'
import type { Id, Project } from '@/services/records'
import { session } from '@/store/session'
import { byName } from '../byName'
import { keyOfName } from '../text/keyOfName'
import { escapeName, escapeText, nameMatch, unescapeName } from './notation'

declare module '@/app/registry' {
  interface Services {
    vqlUtils: VqlUtils
  }
}

// Names and typed words get into queries here alone, so that none can change what a query asks.

/** Typed words to search for: one plain word stays bare. */
export const escapeWords = (words: string): string =>
  /^[\p{L}\p{N}_]+$/u.test(words) ? words : escapeText(words)

type Comparison = '=' | '!=' | '~=' | '<' | '<=' | '>' | '>='

/** What a field is compared with: a word of the query language, a number, a text, or typed words to search for. */
type Operand =
  | 'empty'
  | 'yes'
  | 'no'
  | 'today()'
  | 'yesterday'
  | 'tomorrow'
  | number
  | { text: string }
  | { words: string }

function writeOperand(operand: Operand): string {
  if (typeof operand !== 'object') return String(operand)
  return 'text' in operand ? escapeText(operand.text) : escapeWords(operand.words)
}

/** `{Due date}<today()` */
export const fieldTerm = (field: string, comparison: Comparison, operand: Operand): string =>
  escapeName(field) + comparison + writeOperand(operand)

/** `#{Stage}:{In progress}`, or `#{Stage}:*` for any group of the context. */
export const groupTerm = (context: string, group?: string): string =>
  `#${escapeName(context)}:${group === undefined ? '*' : escapeName(group)}`

/** The cards that are in no group of the context. */
export const ungroupedTerm = (context: string): string => `not ${groupTerm(context)}`

/** A group by its title alone: `#{In progress}`. */
export const titleTerm = (title: string): string => `#${escapeName(title)}`

/** The same as formulas are stored: `#{inprogress}`. */
export const tagTerm = (title: string): string => titleTerm(keyOfName(title))

export const aggregateFormula = (name: 'sum' | 'avg' | 'max' | 'min', field: string): string =>
  `${name}(${escapeName(field)})`

/** A formula over the cards that a filter lets through. */
export const filteredFormula = (filter: string, formula: string): string => `query(${filter}, ${formula})`

export const projectTerm = (title: string): string => `project=${escapeText(title)}`

/** The cards that came by a request form. */
export const formTerm = (name: string): string => `form=${escapeText(name)}`

/** The workspaces of an organisation. */
export const ownerTerm = (name: string): string => `team=${escapeText(name)}`

export const personTerm = (username: string): string => `@${escapeName(username)}`

/** Everybody in a role. */
export const roleTerm = (role: string): string => `@@${escapeName(role)}`

/** A person as stored options name them: without braces, unless the name needs them. */
export const plainPersonTerm = (username: string): string =>
  /^[\p{L}\p{N}_-]+$/u.test(username) ? `@${username}` : personTerm(username)

/** `@me in {Owner}` */
export const heldTerm = (person: string, field: string): string => `${person} in ${escapeName(field)}`

export const stateTerm = (state: Id): string => `${escapeName('state')}=${state}`

/** What a card has to do with the user. */
export const ownTerms = {
  assigned: '@me',
  mentioned: 'mentions?(@me)',
  involved: '(@me or mentions?(@me))',
  subscribed: 'is_subscribed?()',
  created: '{created by}=@me',
}

/** What has become of a card. */
export const cardTerms = {
  updatedLately: '{updated at} > ago("2 days")',
  archived: 'archived=yes',
  unarchived: 'archived=no',
  done: 'state=done',
  open: 'state!=done',
  due: '{$date}>= today()',
}

export const overdueTerm = (field = '$date'): string =>
  `${fieldTerm(field, '<', 'today()')} ${cardTerms.open}`

/** The cards below another one; with a filter, those that it lets through. */
export const childrenTerm = (parent: Id, filter?: string | null): string =>
  filter ? `parent=${parent} AND (${filter})` : `parent=${parent}`

/** Something that a query or formula can name between braces. */
export interface VqlVariable {
  name: string
  type: string
}

export interface VqlFunction {
  name: string
  doc: string
}

const Base = Injectable('attributeTypes', 'cardModelStore', 'vql_autocompleteService')

/** What the editors of queries and formulas offer. */
export class VqlUtils extends Base {
  readonly escapeName = escapeName
  readonly unescapeName = unescapeName
  readonly nameMatch = nameMatch
  private known: { variables?: VqlVariable[]; functions?: VqlFunction[] } = {}

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    session.onEnd(() => void (this.known = {}))
  }

  /** The workspace's fields, then what the server knows of every card. */
  async getAutocompleteVariables(project?: Project): Promise<VqlVariable[]> {
    const { known } = this
    if (!known.variables) {
      const answer = await this.vql_autocompleteService.list_vql_special_card_attrs().get<VqlVariable[]>()
      known.variables = answer.data.toSorted(byName)
    }
    return project ? [...this.getProjectFieldsAsVariables(project), ...known.variables] : known.variables
  }

  async getAutocompleteFunctions(): Promise<VqlFunction[]> {
    const { known } = this
    if (!known.functions) {
      const answer = await this.vql_autocompleteService.list_vql_functions().get<VqlFunction[]>()
      known.functions = answer.data.toSorted(byName)
    }
    return known.functions
  }

  /** The fields that hold values. Several of one name can only be meant together, so they stand once. */
  getProjectFieldsAsVariables(project: Project): VqlVariable[] {
    const fields = this.cardModelStore.scopedByEnabled(project).getAttributesFromModels().toArray()
    const variables = fields
      .toSorted(byName)
      .filter(({ type }) => !this.attributeTypes.get(type)?.decorative)
      .map(({ name, type }) => [name, { name, type }] as const)
    return [...new Map(variables).values()]
  }
}
