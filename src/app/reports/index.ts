/*
 * Registers `ChartCatalogue` in the `reports` module as the service `cardsViewReport`.
 */
import { module } from '@/app/registry'
import { ChartCatalogue } from './cardsViewReport'

export default module('reports').service('cardsViewReport', ChartCatalogue)
