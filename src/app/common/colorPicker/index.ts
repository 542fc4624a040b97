export { default as ColorPicker } from './ColorPicker.vue'
export { default as ColorPickerPalette } from './ColorPickerPalette.vue'
export { sameColor } from './colors'
export { vCustomBgcolor, vCustomFgcolor } from './elementColors'
