/*
 * Registers the modal that opens the creator as a service.
 */
import { module } from '@/app/registry'
import { ProjectCreatorModal } from './projectCreatorModal'

export default module('project-creator').service('projectCreatorModal', ProjectCreatorModal)
