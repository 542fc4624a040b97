/*
 * Describes four decorative fields: separator, header, static text and spacer. The first three
 * spread the flags in `line`, so a change there affects them together, while the spacer sets its
 * own. Their widgets are dynamic imports, fetched when widgetDirective is called.
 */
import { _ } from '@/app/common/translation'
import type { AttributeTypeDescriptor } from '../../descriptor'

// Fields that hold nothing, and only lay out the others.

const line = { decorative: true, widgetBreakline: true, widgetHideAttributeName: true }

export const attributeTypeSeparator: AttributeTypeDescriptor<'separator'> = {
  name: 'separator',
  // As a getter the title is translated whenever it is read; a plain property would keep the text
  // from the time of import.
  get title() {
    return _('Separator')
  },
  get description() {
    return _('Separate group of fields')
  },
  icon: 'minus',
  category: 'decoration',
  widgetDirective: () => import('./AttributeTypeSeparator.vue'),
  ...line,
}

export const attributeTypeHeader: AttributeTypeDescriptor<'header'> = {
  name: 'header',
  get title() {
    return _('Header')
  },
  icon: 'header',
  category: 'decoration',
  widgetDirective: () => import('./AttributeTypeHeader.vue'),
  ...line,
}

/** Descriptions in request forms. */
export const attributeTypeStatictext: AttributeTypeDescriptor<'statictext'> = {
  name: 'statictext',
  get title() {
    return _('Static text')
  },
  icon: 'align-justify',
  hidden: true,
  widgetDirective: () => import('./AttributeTypeStatictext.vue'),
  ...line,
}

/**
 * Leaves out widgetBreakline, which is why it does not spread `line`.
 */
export const attributeTypeSpacer: AttributeTypeDescriptor<'spacer'> = {
  name: 'spacer',
  get title() {
    return _('Empty space')
  },
  icon: 'square-o',
  category: 'decoration',
  decorative: true,
  widgetDirective: () => import('./AttributeTypeSpacer.vue'),
  widgetHideAttributeName: true,
}
