/*
 * Registers the colorizer, formatter and rich text service as factories that hand out the imported
 * objects themselves, while `Encryption` goes in as a service class.
 */
import { module } from '@/app/registry'
import { elementColorizer } from './colors/elementColorizer'
import { richTextService } from './rich-text/richTextService'
import { Encryption } from './safe/encryptionService'
import { textFormatter } from './text/textFormatter'

export default module('common')
  .factory('elementColorizer', () => elementColorizer)
  .factory('textFormatter', () => textFormatter)
  .factory('richTextService', () => richTextService)
  .service('encryptionService', Encryption)
