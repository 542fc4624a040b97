/*
 * Registers the two menu factories as services of the `cardModels` module, which is the default
 * export.
 */
import { module } from '@/app/registry'
import { ModelEditorMenuFactory } from './menus/modelEditorMenuFactory'
import { ModelsMenuFactory } from './menus/modelsMenuFactory'

export default module('cardModels')
  .service('modelsMenuFactory', ModelsMenuFactory)
  .service('modelEditorMenuFactory', ModelEditorMenuFactory)
