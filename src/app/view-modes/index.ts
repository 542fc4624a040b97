import { module } from '@/app/registry'
import { CardMatrixUtils } from './swimlanes/cardMatrix'

export default module('viewModes').service('cardMatrixUtils', CardMatrixUtils)
