export { default as MediaEmbed } from './MediaEmbed.vue'
