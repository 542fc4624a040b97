import 'bootstrap-icons/font/bootstrap-icons.css'
import 'font-awesome/css/font-awesome.css'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/common/browser/checkVisibility'
import { createApp } from 'vue'
import { shareAppContext } from '@/app/common/layers/mountApart'
import { reportUncaught } from '@/app/common/uncaught'
import App from '@/app/main/frame/App.vue'
import { modules } from '@/app/modules'
import { offerPlugins } from '@/app/plugin'
import { services, start } from '@/app/registry'
import { askPhone } from '@/shell'

// An icon that first shows when the connection is gone would stay empty.
for (const font of ['bootstrap-icons', 'FontAwesome']) void document.fonts.load(`1em "${font}"`)

const addPlugins = offerPlugins()

// Not awaited here: whatever imports this file would wait, too, or run too early in Safari.
void askPhone().then(() => {
  // The page has taken it away from a browser that is too old.
  if (!document.querySelector('#app')) return
  start(modules)
  addPlugins()
  createApp(App).use(services.router).use(reportUncaught).use(shareAppContext).mount('#app')
})
