export { default as MediaEmbed } from './MediaEmbed.vue'
export { default as NamedComponent } from './NamedComponent'
