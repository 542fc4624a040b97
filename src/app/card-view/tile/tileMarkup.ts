/*
 * Turns a card and its ready-made `TileParams` into the virtual nodes of a tile, either as a line
 * for lists or as a card for boards. Small functions draw one part each and give a falsy value or
 * an empty array when the card has nothing for it; `box` then drops the falsy ones. The two
 * exported drawing functions differ in which parts they take and in what order. No state is kept
 * here: whether sub-cards show, and the title's editor, come in through `TileExtras`.
 */
import { h, type VNode } from 'vue'
import { drawReprWidget } from '@/app/attributes/representation/AttributeReprWidgets'
import type { ReprWidget } from '@/app/attributes/representation/reprWidget'
import { shownTitle } from '@/app/card/pendingTitles'
import { withColon } from '@/app/common/text/withColon'
import { _ } from '@/app/common/translation'
import type { Card } from '@/services/records'
import type { SubCards } from './SubCards'
import type { TileParams } from './tileParams'

/*
 * Templates would leave a comment in the page for each part that a tile lacks. With thousands of tiles these take as
 * long as the tiles, so tiles are drawn by functions.
 */
type Part = VNode | string | false | null | undefined

/** What the tile itself adds to what its card says. */
export interface TileExtras {
  subCards?: SubCards
  /**
   * Heeded by `drawTask` alone; a board tile has no checkbox.
   */
  canToggleState?: boolean
  editor?: VNode
}

/**
 * Vue would make a comment node of each null or false child, so falsy parts are taken out first.
 * The `div` itself is drawn even when nothing is left in it, which is why callers with optional
 * content test for it beforehand.
 */
const box = (className: string, parts: Part[], attributes?: object) =>
  h('div', { class: className, ...attributes }, parts.filter(Boolean))

/**
 * Hidden from screen readers, so whatever holds it must say the same in text or in a label;
 * otherwise `sign` is the one to use.
 */
export const icon = (className: string) => h('i', { class: `icon ${className}`, 'aria-hidden': true })

/** An icon that says something which no text beside it says. */
export const sign = (className: string, label?: string) =>
  h('i', { class: `icon ${className}`, role: 'img', title: label })

/** The card's number, or why it has none yet. */
function drawRef({ ref, offline }: Card, { isLocked, showsRef, cardUrl }: TileParams): Part {
  // An offline card may have no number, so this test comes before the number is written.
  if (offline) return icon('offline bi-arrow-clockwise')
  if (isLocked) return icon('loader bi-arrow-repeat')
  // Card 42 reads "#42", as a link if there is a `cardUrl` and as plain text if not. When
  // `showsRef` is false the result is false, which `box` leaves out.
  return showsRef && h(cardUrl ? 'a' : 'span', { class: 'ref', href: cardUrl }, `#${ref}`)
}

const drawType = ({ indicator, typeName }: TileParams): Part =>
  indicator && sign(`model-indicator ${indicator}`, typeName)

const drawRequest = ({ from_request }: Card): Part =>
  from_request && sign('request-indicator bi-inbox', _('Request'))

/**
 * The tooltip decides whether the icon is drawn at all: `tileParams` sets it for links only.
 * `broken_link` merely picks the picture.
 */
const drawLink = ({ broken_link }: Card, { linkTooltip }: TileParams): Part =>
  linkTooltip && sign(`link ${broken_link ? 'fa fa-chain-broken' : 'bi-link-45deg'}`, linkTooltip)

/**
 * An array, to be spread among the other parts, so that a card without a state icon adds nothing.
 * The no-break space sets the icon off from what precedes it without offering a line break there.
 */
const drawState = ({ state }: Card, { stateIcon, stateLabel }: TileParams): Part[] =>
  stateIcon ? ['\u00a0', sign(`state-indicator state-${state} ${stateIcon}`, stateLabel)] : []

/**
 * The title stays in the tile while the editor is open; the editor is put after it, not in its
 * place.
 */
const drawTitle = (card: Card, { editor }: TileExtras): Part[] => [
  h('span', { class: 'title' }, shownTitle(card)),
  editor,
]

const drawWarning = ({ modelAccessWarning }: TileParams): Part =>
  modelAccessWarning && box('card-tile-model-warning', [icon('bi-exclamation-triangle'), modelAccessWarning])

const drawParents = ({ parents }: TileParams): Part => parents && box('card-tile-parents', [parents])

/**
 * Colour is all that these strips show, so the tooltip is what tells one from another. Without
 * labels the result is false and no empty box appears.
 */
const drawLabels = ({ labels }: TileParams): Part =>
  labels.length > 0 &&
  box(
    'card-tile-labels',
    labels.map(({ bgcolor, tooltip }) =>
      h('span', { class: 'card-label', style: { backgroundColor: bgcolor }, title: tooltip }),
    ),
  )

/**
 * The tooltip doubles as the text alternative, since the picture has no name beside it. Lazy
 * loading spares lists the pictures that are far out of sight.
 */
const drawAvatar = ({ value, tooltip }: ReprWidget) =>
  h('img', {
    class: 'icon-lg card-tile-avatar',
    loading: 'lazy',
    src: value,
    title: tooltip,
    alt: tooltip,
  })

const drawAvatars = ({ avatars }: TileParams): Part =>
  avatars.length > 0 && box('card-tile-avatars', avatars.map(drawAvatar))

function drawCounter({ counter }: TileParams, subCards?: SubCards): Part {
  // `counter` is absent for cards without sub-cards and where the view hides it; `subCards` is
  // absent when the tile passes none.
  if (!counter || !subCards) return
  const { canToggle, isOpen, isLoading } = subCards
  const classes = 'attribute-repr-widget attribute-repr-widget-label attribute-repr-type- card-tile-children'
  const parts = [icon('bi-list-check'), h('span', { class: 'attribute-repr-text' }, counter.value)]
  // Where sub-cards cannot be opened the same content becomes a `span`, so that keyboards and
  // screen readers don't meet a button that does nothing.
  if (!canToggle) return h('span', { class: classes, title: counter.tooltip }, parts)
  // `isLoading` is a ref; reading it while the tile is rendered makes Vue draw the tile again when
  // loading starts or ends.
  const caret = isLoading.value ? 'loader bi-arrow-repeat' : 'bi-chevron-down'
  return h(
    'button',
    {
      type: 'button',
      class: `${classes} is-togglable js-toggle-children ${isOpen ? 'is-opened' : ''}`,
      title: counter.tooltip,
      'aria-label': `${withColon(counter.tooltip ?? '')} ${counter.value}`,
      'aria-expanded': isOpen,
    },
    [...parts, icon(`attribute-repr-widget-drop-icon ${caret}`)],
  )
}

function drawCheckbox({ finished }: Card): Part {
  const picture = finished
    ? 'pretty-checkbox-checked bi-check-square-fill'
    : 'pretty-checkbox-unchecked bi-square'
  // A button with the role of a checkbox: `finished` reaches screen readers through
  // `aria-checked`, and the name through the label, because the icon inside is hidden from them.
  return h(
    'button',
    {
      type: 'button',
      class: 'pretty-checkbox card-tile-checkbox',
      role: 'checkbox',
      'aria-checked': finished,
      'aria-label': _('Completed'),
    },
    icon(picture),
  )
}

/**
 * `hasDates` is true only beside a timeline, and there only for cards with a value in its date
 * field; other tiles get no such button.
 */
const drawGoTo = ({ hasDates }: TileParams): Part =>
  hasDates &&
  h(
    'button',
    { type: 'button', class: 'card-tile-action js-go-to-card', 'aria-label': _('Go to card') },
    icon('bi-arrow-right'),
  )

/** A line for lists. */
export function drawTask(card: Card, params: TileParams, extras: TileExtras): VNode {
  // `drawTitle` and `drawState` return arrays and must be spread: `box` filters only the top level
  // of its parts, and Vue would wrap a nested array in a fragment.
  return box('card-tile-inner', [
    drawParents(params),
    drawLabels(params),
    extras.canToggleState && drawCheckbox(card),
    box('card-tile-content', [
      drawRef(card, params),
      drawAvatars(params),
      drawType(params),
      drawRequest(card),
      drawLink(card, params),
      ...drawTitle(card, extras),
      ...drawState(card, params),
      drawCounter(params, extras.subCards),
      ...params.widgets.map(drawReprWidget),
      drawWarning(params),
    ]),
    drawGoTo(params),
  ])
}

/** A card for boards. */
export function drawBoardTile(card: Card, params: TileParams, extras: TileExtras): VNode {
  const { widgets, cover, boardUrl } = params
  // Filtered before it is counted. A card without counter, widgets and avatars gives a length of 0
  // and no widget box, whereas the unfiltered list would still hold the empty results of
  // `drawCounter` and `drawAvatars`.
  const details = [
    drawCounter(params, extras.subCards),
    ...widgets.map(drawReprWidget),
    drawAvatars(params),
  ].filter(Boolean)
  // The order here is the order on the tile. The cover has an empty `alt` because it is decoration
  // beside the title.
  return box('card-tile-inner', [
    drawParents(params),
    cover && h('img', { class: 'card-tile-cover', loading: 'lazy', src: cover, alt: '' }),
    box(
      'card-tile-title',
      [
        drawRef(card, params),
        drawRequest(card),
        drawType(params),
        ...drawTitle(card, extras),
        ...drawState(card, params),
        drawLink(card, params),
      ],
      // Titles in scripts that run from the right begin there.
      { dir: 'auto' },
    ),
    details.length > 0 && box('card-tile-widgets', details),
    drawWarning(params),
    drawLabels(params),
    boardUrl &&
      h('a', { class: 'card-tile-action', href: boardUrl }, [
        h('span', { class: 'card-tile-action-label' }, 'Board'),
        icon('bi-box-arrow-in-right'),
      ]),
    drawGoTo(params),
  ])
}
