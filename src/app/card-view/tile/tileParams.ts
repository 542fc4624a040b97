/*
 * Works out, from a card, the props of its tile and the view around it, the flat set of values
 * that the drawing functions read. Stores are asked here, so the markup needs no lookups of its
 * own; a value left undefined or false means that its part is not drawn. States and models that
 * the stores don't hold yet are allowed for.
 */
import { linkTooltip, parentsLine, subCardCounter } from '@/app/card/cardLabels'
import { isValidMirror } from '@/app/card/store/links'
import { iconClass } from '@/app/common/icons'
import { pictureUrl } from '@/app/common/safe'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card, CardState } from '@/services/records'
import { boardAddress, cardAddress } from './cardAddress'
import { lookOf } from './cardLook'
import type { CardTileProps } from './tileProps'
import type { TileView } from './tileView'
import { tileWidgets } from './tileWidgets'

/**
 * Undefined while the store lacks the card's state. Following the store then gets the tile drawn
 * again when the states arrive.
 */
export function stateOf(card: Card): CardState | undefined {
  const { cardStateStore } = services
  if (cardStateStore.exists(card.state)) return cardStateStore.getForCard(card)
  // The states are on their way.
  live(cardStateStore)
}

/**
 * All three conditions count: a numbered card may be locked for other reasons, and an offline one
 * has a sign of its own in `drawRef`.
 */
export const isBeingCreated = (card: Card): boolean =>
  card.ref == null && !card.offline && services.cardStore.isLocked(card)

/** Whether the card may have fields that this user cannot see. */
function hidesFields(card: Card): boolean {
  // A model or project that is absent from its store is taken as one that the user has no access
  // to. A card without a model passes on to the test for mirrors.
  const { cardModelStore, projectStore } = services
  if (card.model_id != null && !cardModelStore.exists(card.model_id)) return true
  return isValidMirror(card) && !projectStore.exists(card.link?.project_id)
}

/** All that the markup of a tile is made of. */
export function tileParams(card: Card, props: CardTileProps, view: TileView) {
  const { showAttributes, timelineSpec, templateType, hideState, filterActiveBoardGroupBy } = props
  const project = services.projectStore.tryGetForCard(card)
  // Without a list everything shows; an empty list shows nothing. With `['__ref__']` the number
  // appears, but neither cover nor counter.
  const isShown = (name: string) => !showAttributes || showAttributes.includes(name)
  const { model, indicator, fields } = lookOf(card, showAttributes)
  const state = hideState ? undefined : stateOf(card)
  const boardUrl =
    card.board_created && !card.is_archived && !timelineSpec ? boardAddress(card, project) : undefined
  return {
    ...tileWidgets(card, { fields, view, isShown, filterActiveBoardGroupBy }),
    theme: model?.style_class_name,
    typeName: model && !model.base_model_id ? model.name : undefined,
    indicator: iconClass(indicator),
    showsRef: isShown('__ref__') && card.ref != null,
    cardUrl: templateType && project && card.ref != null ? cardAddress(card, project) : undefined,
    stateIcon: iconClass(state?.icon),
    stateLabel: state?.label,
    boardUrl,
    hasDates: !!timelineSpec?.cardHasDateRange(card),
    linkTooltip: card.is_link ? linkTooltip(card) : undefined,
    modelAccessWarning: hidesFields(card)
      ? _("You may not see some fields because you don't have access to the card type")
      : undefined,
    parents: parentsLine(card, project, props),
    cover: isShown('__cover__') ? pictureUrl(services.baseUrl.join(card.image_cover_url)) : undefined,
    counter: card.nb_children > 0 && isShown('__children__') ? subCardCounter(card) : undefined,
    isLocked: isBeingCreated(card),
  }
}

/**
 * Derived from the function, so a key added there is at once known to the markup.
 */
export type TileParams = ReturnType<typeof tileParams>
