import { computed, proxyRefs } from 'vue'
import { inSentence } from '@/app/common/text/inSentence'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import type { CardGroup } from '@/services/records'
import { useCardSource, type CardSource, type GroupLevel } from '../cardSource'
import { sameList } from './sameList'

/** Whether the list of cards without a group shows. `isWanted` is the option of the view. */
export function isUngroupedVisible(
  level: GroupLevel | undefined,
  isWanted: boolean,
  hasCards = () => live(level!.ungroupedCardsStore).query().length > 0,
): boolean {
  if (!level) return false
  if (level.isNothing() || !live(level.getGroupStore()).query().length) return true
  return isWanted && hasCards()
}

export const ungroupedTitleOf = (level: GroupLevel | undefined): string =>
  !level || level.isNothing()
    ? _('(ungrouped)')
    : _('(no {group_type})', { group_type: inSentence(level.getLabel()) })

/** The groups of one level of the source, in their order, and whether the cards without one have a list as well. */
export function useLevel(index: number) {
  const source = useCardSource()
  const level = () => source.levels.at(index)
  return proxyRefs({
    index,
    groups: computed<readonly CardGroup[]>((former) => {
      const held = live(level()?.getGroupStore())?.query().sortBy('position').toArray()
      return sameList(former, held ?? [])
    }),
    isUngroupedShown: computed(() => isUngroupedVisible(level(), !!source.option('showUngroupedCards'))),
    ungroupedTitle: computed(() => ungroupedTitleOf(level())),
  })
}

export type Level = ReturnType<typeof useLevel>

/** A board without groups and cards, into which nothing is being brought either. */
export const isBlank = (source: CardSource, level: Level): boolean =>
  source.loaded &&
  !level.groups.length &&
  !source.levels[0].ungroupedCardsStore.query().length &&
  !source.project?.status
