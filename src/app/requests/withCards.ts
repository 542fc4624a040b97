import { module } from '@/app/registry'
import { RequestFormActions } from './requestFormActions'

export default module('requests').service('requestFormActions', RequestFormActions)
