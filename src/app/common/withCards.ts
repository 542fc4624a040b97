import { module } from '@/app/registry'
import { Encryption } from './safe/encryptionService'
import { textFormatter } from './text/textFormatter'

const components = {
  'markdown-text': () => import('./text/MarkdownText.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('common')
  .factory('textFormatter', () => textFormatter)
  .service('encryptionService', Encryption)
  .components(components)
