/*
 * Groups cards by a name that can mean something else in each workspace. Each seed is a title and
 * becomes one group; `matcher` finds the seeds of a card through the titles of its groups and the
 * values of its fields of that name.
 */
import { titleOfYesOrNo, valueTitles } from '@/app/attributes/valueTitles'
import { services } from '@/app/registry'
import type { Card, GroupBySpec } from '@/services/records'
import type { Grouped } from './GroupBy'
import { SeededGroupBy } from './SeededGroupBy'

export interface TitleSeed {
  title: string
}

/** Letter case doesn't count, accents do. */
const keyOf = (title: string) => title.normalize().toLowerCase()

function matcher(name: string, seeds: readonly TitleSeed[]): (card: Card) => TitleSeed[] {
  // A key holds a list because seeds may differ in case alone: `Done` and `done` share one key,
  // and a card with `DONE` gets both.
  const byKey = new Map<string, TitleSeed[]>()
  for (const seed of seeds) byKey.set(keyOf(seed.title), [...(byKey.get(keyOf(seed.title)) ?? []), seed])
  const titled = (title?: string) => byKey.get(keyOf(title ?? '')) ?? []

  return ({ attributes, groups }) => {
    const found = groups.flatMap(({ title }) => titled(title))
    for (const entry of attributes) {
      if (entry.name !== name) continue
      const equals = services.attributeTypes.get(entry.type)?.equals
      if (equals) found.push(...seeds.filter(({ title }) => equals(entry, title)))
      found.push(...valueTitles(entry).flatMap(titled))
    }
    // A seed can be found by `equals` and again by its title. Left in twice, it would put the card
    // twice into the same list of cardsBySeed.
    return found.length > 1 ? [...new Set(found)] : found
  }
}

/** By whatever bears a name in each workspace: a context, or a field. */
export class NameGroupBy extends SeededGroupBy<TitleSeed> {
  constructor(spec: GroupBySpec, view: Grouped, seeds?: readonly TitleSeed[] | null) {
    const name = String(spec.id)
    super(spec, view, {
      seeds,
      idPrefix: `card-group-name-${name}-auto-`,
      groupOf: ({ title }) => ({ title: titleOfYesOrNo(title) }),
      seedsOf: matcher(name, seeds ?? []),
    })
  }

  getLabel(): string {
    return String(this.spec!.id)
  }
}
