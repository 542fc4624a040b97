/*
 * Registers the template library, so that other code gets it by name.
 */
import { module } from '@/app/registry'
import { TemplateLibrary } from './templateLibrary'

export default module('templates').service('templateLibrary', TemplateLibrary)
