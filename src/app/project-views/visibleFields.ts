import { watch } from 'vue'
import type { MenuItemSpec, MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import './viewOptions'

declare module '@/app/registry' {
  interface Services {
    projectViewsAttributeVisibility: VisibleFields
  }
}

export type NameAndTitle = readonly [name: string, title: string]
/** What else a card shows, beside its fields and groups. */
type SpecialFields = readonly NameAndTitle[]
/** Hears the names that show from now on: nothing when all do. */
type OnChange = (names?: string[]) => void

/**
 * Which fields and groups the cards of a board show. The view holds their names, or nothing when all show. Other lists
 * are chosen in the same way: whoever has one gives it along, with a callback for its changes.
 */
export class VisibleFields extends Injectable('attributeTypes', 'boardContext') {
  getAvailableNames(specialFields: SpecialFields, flatten: true): NameAndTitle[]
  getAvailableNames(
    specialFields: SpecialFields,
    flatten?: false,
  ): [special: SpecialFields, fields: NameAndTitle[], groupTypes: NameAndTitle[]]
  getAvailableNames(specialFields: SpecialFields, flatten = false) {
    const lists = [specialFields, this.fieldNames(), this.groupTypeNames()] as const
    return flatten ? lists.flat() : lists
  }

  getVisibleNames(specialFields: SpecialFields, visibleNames?: string[] | null): string[] {
    const chosen = visibleNames ?? this.namesOfBoard()
    return chosen ?? this.getAvailableNames(specialFields, true).map(([name]) => name)
  }

  isVisible(name: string, specialFields: SpecialFields, visibleNames?: string[] | null): boolean {
    // Without a board, nobody knows all names.
    if (!visibleNames && !this.boardContext.isActive()) return true
    return this.getVisibleNames(specialFields, visibleNames).includes(name)
  }

  /** Shows or hides one name; without a value, the other way round. The names stay in the order of their choice. */
  toggle(
    name: string,
    value: boolean | null | undefined,
    specialFields: SpecialFields,
    visibleNames?: string[] | null,
    onChange?: OnChange,
  ): void {
    const names = this.getVisibleNames(specialFields, visibleNames)
    const isWanted = value ?? !names.includes(name)
    const wanted = names.filter((other) => isWanted || other !== name)
    if (isWanted && !names.includes(name)) wanted.push(name)
    this.choose(wanted, specialFields, visibleNames, onChange)
  }

  createMenuItem(
    name: string,
    title: string,
    specialFields: SpecialFields,
    visibleNames?: string[] | null,
    onChange?: OnChange,
  ): MenuItemSpec {
    return {
      label: title,
      checkbox: true,
      value: () => this.isVisible(name, specialFields, visibleNames),
      toggle: () => this.toggle(name, null, specialFields, visibleNames, onChange),
      filterable: true,
    }
  }

  getMenuItems(
    specialFields: SpecialFields,
    visibleNames?: string[] | null,
    onChange?: OnChange,
  ): MenuItemSpec[] {
    const [special, fields, groupTypes] = this.getAvailableNames(specialFields)
    const items = (names: readonly NameAndTitle[]) =>
      names.map(([name, title]) => this.createMenuItem(name, title, specialFields, visibleNames, onChange))
    const toggleAll = () => {
      const names = this.getVisibleNames(specialFields, visibleNames)
      const all = this.getAvailableNames(specialFields, true).map(([name]) => name)
      this.choose(this.areAll(names, specialFields) ? [] : all, specialFields, visibleNames, onChange)
    }
    return [
      ...items(fields),
      { label: '--' },
      ...items(groupTypes),
      { label: '--' },
      ...items(special),
      { label: '--' },
      { label: _('Toggle all'), action: toggleAll, noCloseAfterAction: true },
    ]
  }

  /** For a menu that offers the names: has it read them anew. */
  getWatcher(): MenuWatch {
    return (changed, screen) => {
      const { boardContext } = this
      const stopModels = boardContext.getModelStore().watchAllForScreen(screen, changed, false)
      const stopNames = watch(() => this.namesOfBoard(), changed)
      const forget = screen.whenEnded(stopNames)
      return () => {
        stopModels()
        stopNames()
        forget()
      }
    }
  }

  private choose(
    names: string[],
    specialFields: SpecialFields,
    visibleNames?: string[] | null,
    onChange?: OnChange,
  ): void {
    // Whoever gave the list along goes on with it.
    visibleNames?.splice(0, Infinity, ...names)
    const shown = this.areAll(names, specialFields) ? undefined : names
    if (onChange) {
      if (shown) onChange(shown)
      else onChange()
    } else if (shown) this.boardContext.getViewModeOptions().update('visible_attributes', shown)
    else this.boardContext.getViewModeOptions().remove('visible_attributes')
  }

  /** Names of what is gone may stay in the list and don't count. */
  private areAll(names: readonly string[], specialFields: SpecialFields): boolean {
    return this.getAvailableNames(specialFields, true).every(([name]) => names.includes(name))
  }

  private namesOfBoard(): string[] | undefined {
    const { boardContext } = this
    return boardContext.isActive() ? boardContext.getViewModeOptions().get('visible_attributes') : undefined
  }

  private fieldNames(): NameAndTitle[] {
    const { boardContext } = this
    if (!boardContext.isActive()) return []
    const fields = boardContext
      .getModelStore()
      .getAttributesFromModels(({ type }) => !this.attributeTypes.get(type)?.decorative)
    return [...new Set(fields.sort().map(({ name }) => name))].map((name) => [name, name])
  }

  private groupTypeNames(): NameAndTitle[] {
    const { boardContext } = this
    if (!boardContext.isActive()) return []
    return boardContext
      .getGroupTypeStore()
      .query()
      .toArray()
      .map(({ name }) => [name, name])
  }
}
