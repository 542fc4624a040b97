/** For the types whose value is typed into a line of text. Each tunes them through its `widgetOptions`. */
export const inputWidget = {
  widgetDirective: () => import('./AttributeTypeInput.vue'),
  editorDirective: () => import('./AttributeTypeInputEditor.vue'),
  editorOptions: { inCell: true },
  formDirective: () => import('./AttributeTypeInputForm.vue'),
}
