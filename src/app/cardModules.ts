import attributes from '@/app/attributes'
import cardView from '@/app/card-view'
import card from '@/app/card/withCards'
import common from '@/app/common/withCards'
import projectViews from '@/app/project-views'
import board from '@/app/project/board/withCards'

/**
 * What comes with the first screen that shows cards: fields, menus, modes, the card view. A module that also has
 * something for the start keeps this share of it in its `withCards.ts`.
 */
export default [common, attributes, card, cardView, board, projectViews]
