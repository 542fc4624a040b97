/*
 * Builds the menu that decides what the board is grouped by: nothing, a context or a field. Each
 * of these becomes a Choice, which carries the spec to store and can compare itself with a
 * position of the board's grouping. rowOf turns a Choice into buttons for columns (index 0),
 * swimlanes (index 1) and, where there is a context, its settings. The buttons ask the board
 * context for the grouping whenever they are evaluated, so the selection is not stored here.
 */
import {
  combinedWatch,
  type MenuItemButton,
  type MenuItemSpec,
  type MenuSpec,
  type MenuWatch,
} from '@/app/common/menu'
import { withColon } from '@/app/common/text/withColon'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Attribute, CardGroupType, GroupBySpec } from '@/services/records'
import type { BoardGroupBy } from '../BoardGroupBy'
import './groupByMenu.css'

declare module '@/app/registry' {
  interface Services {
    groupByMenuFactory: GroupByMenuFactory
  }
}

/** Something to group by: one row of the menu. */
interface Choice {
  label: string
  small?: string
  spec: GroupBySpec | null
  isAt(position: BoardGroupBy): boolean
  /** Whether it cannot stand beside what the other position groups by. */
  clashesWith(other: BoardGroupBy): boolean
  /** The context that holds its groups. */
  context?: CardGroupType | null
}

const nothing = (): Choice => ({
  label: _('Nothing'),
  spec: null,
  isAt: (position) => position.isNothing(),
  // Columns and swimlanes may both be empty, so this row is never blocked by the other position.
  clashesWith: () => false,
})

/**
 * A context clashes only with itself, so one test serves for both questions.
 */
function contextChoice(context: CardGroupType): Choice {
  const isAt = (position: BoardGroupBy) => position.isGroupType(context)
  return {
    label: context.name,
    spec: { type: 'group_type', id: context.id },
    isAt,
    clashesWith: isAt,
    context,
  }
}

/** No card has the fields of two types. Those that all cards have belong to models with a text as id. */
const areOfOtherTypes = (a: Attribute, b: Attribute | null) =>
  typeof a.model_id === 'number' && typeof b?.model_id === 'number' && a.model_id !== b.model_id

const fieldChoice = (field: Attribute, context?: CardGroupType | null): Choice => ({
  label: field.name,
  small: field.model_is_base ? undefined : `(${field.model_name})`,
  spec: { type: 'attribute', id: field.id },
  isAt: (position) => position.isAttribute(field),
  // Fields of the models 3 and 5 clash, while a field whose model id is a text clashes only with
  // itself. If the other position has no attribute, there are no types to compare and nothing
  // clashes.
  clashesWith: (other) => other.isAttribute(field) || areOfOtherTypes(field, other.attribute),
  context,
})

/** Chooses the columns of the open board and, in modes that have them, its swimlanes. */
export class GroupByMenuFactory extends Injectable(
  'boardContext',
  'cardGroupTypeActions',
  'cardGroupTypeGroupsModal',
  'cardGroupTypeStore',
  'cardModelStore',
  'connectivity',
  'rolePermissions',
) {
  get(options?: { simpleGroupBy?: boolean }) {
    return {
      config: () => () => this.getItems(options),
      options: { title: _('Group by...'), classes: 'group-by-menu', watch: this.watch() },
    } satisfies MenuSpec
  }

  watch(): MenuWatch {
    return combinedWatch(this.cardGroupTypeStore, this.cardModelStore)
  }

  getItems({ simpleGroupBy = false } = {}): MenuItemSpec[] {
    const { boardContext } = this
    const isTwice = boardContext.isViewModeGroupableTwice() && !simpleGroupBy
    const header = isTwice ? [{ subheader: _('Columns'), small: _('Swimlanes'), classes: 'mod-header' }] : []
    const rows = (choices: Choice[]) =>
      choices.toSorted((a, b) => a.label.localeCompare(b.label)).map((choice) => this.rowOf(choice, isTwice))
    const contexts = boardContext.getGroupTypeStore().query().toArray()
    const fields = boardContext.getModelStore().getGroupableAttributes().toArray()
    // A field of type `group_type` gets its context here, and with it a settings button in its
    // row. Other fields get null and no such button.
    const contextOf = ({ type, group_type_id }: Attribute) =>
      type === 'group_type' ? boardContext.getGroupTypeStore(true).tryGet(group_type_id) : null
    return [
      { subheader: _('Contexts:') },
      ...header,
      this.rowOf(nothing(), isTwice),
      ...rows(contexts.map(contextChoice)),
      this.creationField(),
      ...(fields.length ? [{ subheader: _('Fields:') }, ...header] : []),
      ...rows(fields.map((field) => fieldChoice(field, contextOf(field)))),
    ]
  }

  private rowOf(choice: Choice, isTwice: boolean): MenuItemSpec {
    const { boardContext } = this
    const { label, small, spec, context } = choice
    // A missing grouping or position counts as not held, which leaves the buttons neither selected
    // nor disabled.
    const holds = (index: number, test: 'isAt' | 'clashesWith') => {
      const position = boardContext.getGroupBy()?.[index]
      return !!position && choice[test](position)
    }
    // The menu has closed before the board is drawn anew.
    const later = (change: () => void) => () => void setTimeout(boardContext.guard(change))
    const buttons: MenuItemButton[] = [
      {
        label,
        small,
        classes: 'mod-first',
        selected: () => holds(0, 'isAt'),
        // Swimlanes block a column choice only in modes that show them; otherwise a grouping left
        // at index 1 is ignored.
        disabled: () => isTwice && holds(1, 'clashesWith'),
        action: later(() => boardContext.setFirstGroupBy(spec)),
      },
      {
        icon: 'bi-distribute-vertical',
        tooltip: `${withColon(_('Swimlanes'))} ${label}`,
        classes: 'mod-second',
        enabled: () => isTwice,
        // A second click on a selected swimlane button clears the swimlanes, because the action
        // then sends null instead of the spec.
        selected: () => holds(1, 'isAt'),
        disabled: () => holds(0, 'clashesWith'),
        action: later(() => boardContext.setSecondGroupBy(holds(1, 'isAt') ? null : spec)),
      },
    ]
    if (context) {
      buttons.push({
        icon: 'cog',
        tooltip: `${withColon(_('Settings'))} ${label}`,
        classes: 'mod-settings',
        selected: isTwice ? undefined : () => holds(0, 'isAt'),
        disabled: () => this.connectivity.offline,
        action: () => void this.cardGroupTypeGroupsModal.open(context, boardContext.getBoard()),
      })
    }
    return { buttons, classes: isTwice ? 'mod-choice mod-twice' : 'mod-choice' }
  }

  private creationField(): MenuItemSpec {
    const { boardContext, cardGroupTypeActions, rolePermissions } = this
    const project = boardContext.getProject()
    // Runs only after the context has been created, as it needs the new id. If creating fails, the
    // grouping stays as it was.
    const groupBy = ({ id }: CardGroupType) => boardContext.setFirstGroupBy({ type: 'group_type', id })
    return {
      input: true,
      placeholder: _('Add new context'),
      offline: false,
      resetOnSubmit: true,
      // Both conditions must hold: an archived project takes no new context even from a user with
      // the right to create one.
      enabled: () =>
        !project.is_archived && rolePermissions.isAllowedInProject(project, 'card_group_type', 'CREATE'),
      submit: (name: string) =>
        cardGroupTypeActions
          .create({ name, scope: 'project' }, null, project)
          .then(boardContext.guard(groupBy)),
    }
  }
}
