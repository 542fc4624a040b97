import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'

/** The option widgets that offer what a workspace has, or what a search finds. */
export default module('projectOptions').components({
  'options-widget-attribute': lazy(() => import('./OptionsWidgetAttribute.vue')),
  'options-widget-group': lazy(() => import('./OptionsWidgetGroup.vue')),
  'options-widget-group-by': lazy(() => import('./OptionsWidgetGroupBy.vue')),
  'options-widget-group-by-groups': lazy(() => import('./OptionsWidgetGroupByGroups.vue')),
  'options-widget-group-type': lazy(() => import('./OptionsWidgetGroupType.vue')),
  'options-widget-log-type': lazy(() => import('./OptionsWidgetLogType.vue')),
  'options-widget-request-form': lazy(() => import('./OptionsWidgetRequestForm.vue')),
  'options-widget-visible-attributes': lazy(() => import('./OptionsWidgetVisibleAttributes.vue')),
})
