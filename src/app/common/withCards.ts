import { module } from '@/app/registry'
import { elementColorizer } from './colors/elementColorizer'
import { richTextService } from './rich-text/richTextService'
import { Encryption } from './safe/encryptionService'
import { textFormatter } from './text/textFormatter'

const components = {
  'content-composer': () => import('./text/composing/ContentComposer.vue'),
  'content-editor': () => import('./text/composing/ContentEditor.vue'),
  'markdown-text': () => import('./text/MarkdownText.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('common')
  .factory('elementColorizer', () => elementColorizer)
  .factory('textFormatter', () => textFormatter)
  .factory('richTextService', () => richTextService)
  .service('encryptionService', Encryption)
  .components(components)
