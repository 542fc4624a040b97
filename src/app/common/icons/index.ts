export { default as Icon } from './Icon.vue'
export { availableIcons, iconClass, indicators } from './icons'
