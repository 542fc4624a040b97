import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'

// A widget kind is a component named "options-widget-" and the kind. Any module may add one.
export default module('options').components({
  'options-widget-array': lazy(() => import('./widgets/OptionsWidgetArray.vue')),
  'options-widget-bool': lazy(() => import('./widgets/OptionsWidgetBool.vue')),
  'options-widget-content': lazy(() => import('./widgets/OptionsWidgetContent.vue')),
  'options-widget-list': lazy(() => import('./widgets/OptionsWidgetList.vue')),
  'options-widget-members': lazy(() => import('./widgets/OptionsWidgetMembers.vue')),
  'options-widget-number': lazy(() => import('./widgets/OptionsWidgetNumber.vue')),
  'options-widget-text': lazy(() => import('./widgets/OptionsWidgetText.vue')),
  'options-widget-textarea': lazy(() => import('./widgets/OptionsWidgetTextarea.vue')),
  'options-widget-viz': lazy(() => import('./widgets/OptionsWidgetViz.vue')),
  'options-widget-vql': lazy(() => import('./widgets/OptionsWidgetVql.vue')),
})
