/*
 * Describes the card field that holds a list of icons, each with a colour or without. Adding and
 * removing are both keyed by `iconOf`, so the colour is no part of an entry's identity. The names
 * in `icons` reach the widget as its `items`.
 */
import { _ } from '@/app/common/translation'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { appendBy, popBy } from '../../values'
import { colorOf, iconOf, type Indicator } from './indicator'

/**
 * The trim keeps an empty name from appearing at either end of the list once it is split.
 */
const icons = `
  anchor asterisk ban bell birthday-cake bolt bomb bug bullhorn check cloud cog exclamation-triangle flag flask
  gift globe heart info-circle leaf life-ring lock magic magnet paw phone plug recycle question-circle rocket rss
  retweet shield shopping-cart star suitcase trophy umbrella unlock wrench pie-chart line-chart euro dollar pause
  play check-square-o times
`
  .trim()
  .split(/\s+/)

export const attributeTypeIndicators: AttributeTypeDescriptor<'indicators'> = {
  name: 'indicators',
  get title() {
    return _('Indicators')
  },
  get description() {
    return _('Add indicator icons to your card')
  },
  icon: 'tags',
  availableFor: ['card'],
  arrayValue: true,
  widgetDirective: () => import('./AttributeTypeIndicators.vue'),
  editorDirective: () => import('./AttributeTypeIndicatorsEditor.vue'),
  editorOptions: { async: true },
  widgetOptions: { items: icons },
  // Expects a list. The entry "bug" gives that icon with a null colour; ["bug", "#ff0000"] gives
  // both.
  getReprWidgets: (_object, entry) =>
    (entry?.value as Indicator[]).map((indicator) => ({
      type: 'icon',
      icon: iconOf(indicator),
      color: colorOf(indicator),
      value: true,
    })),
  appendValue: appendBy(iconOf),
  popValue: popBy(iconOf),
}
