import { module } from '@/app/registry'

// A widget kind is a component named "options-widget-" and the kind. Any module may add one.
const components = {
  'options-widget-array': () => import('./widgets/OptionsWidgetArray.vue'),
  'options-widget-bool': () => import('./widgets/OptionsWidgetBool.vue'),
  'options-widget-content': () => import('./widgets/OptionsWidgetContent.vue'),
  'options-widget-list': () => import('./widgets/OptionsWidgetList.vue'),
  'options-widget-members': () => import('./widgets/OptionsWidgetMembers.vue'),
  'options-widget-number': () => import('./widgets/OptionsWidgetNumber.vue'),
  'options-widget-text': () => import('./widgets/OptionsWidgetText.vue'),
  'options-widget-textarea': () => import('./widgets/OptionsWidgetTextarea.vue'),
  'options-widget-viz': () => import('./widgets/OptionsWidgetViz.vue'),
  'options-widget-vql': () => import('./widgets/OptionsWidgetVql.vue'),

  'options-form-menu-component': () => import('./OptionsFormMenuComponent.vue'),
  'options-menu-component': () => import('./OptionsMenuComponent.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('options').components(components)
