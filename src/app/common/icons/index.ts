export { default as Icon } from './Icon.vue'
export { availableIconAliases, availableIcons, iconClass, indicators } from './icons'
