/** For the types whose value is picked from a menu of choices. Each tunes them through its `widgetOptions`. */
export const selectWidget = {
  widgetDirective: () => import('./AttributeTypeSelect.vue'),
  editorDirective: () => import('./AttributeTypeSelectEditor.vue'),
}
