/*
 * Mounts the gallery's root component on the page, with the application's styles and shared
 * context in place.
 */
import 'bootstrap-icons/font/bootstrap-icons.css'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp } from 'vue'
import { shareAppContext } from '@/app/common/layers/mountApart'
import '@/app/common'
import Gallery from './Gallery.vue'
import './connection'

createApp(Gallery).use(shareAppContext).mount('#gallery')
