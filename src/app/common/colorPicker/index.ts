export { default as ColorPanel } from './ColorPanel.vue'
export { colorPickerPaletteColors, sameColor } from './colors'
