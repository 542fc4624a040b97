import { module } from '@/app/registry'

/** The option widgets that offer what a workspace has, or what a search finds. */
const components = {
  'options-widget-attribute': () => import('./OptionsWidgetAttribute.vue'),
  'options-widget-group': () => import('./OptionsWidgetGroup.vue'),
  'options-widget-group-by': () => import('./OptionsWidgetGroupBy.vue'),
  'options-widget-group-by-groups': () => import('./OptionsWidgetGroupByGroups.vue'),
  'options-widget-group-type': () => import('./OptionsWidgetGroupType.vue'),
  'options-widget-log-type': () => import('./OptionsWidgetLogType.vue'),
  'options-widget-request-form': () => import('./OptionsWidgetRequestForm.vue'),
  'options-widget-visible-attributes': () => import('./OptionsWidgetVisibleAttributes.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('projectOptions').components(components)
