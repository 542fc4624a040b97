/*
 * Registers one service factory for each entry of `resources`, named by its key plus `Service`,
 * and types the registry's `Services` with the same names.
 */
import { module, type ServiceName } from '@/app/registry'
import type { ApiService } from './apiTypes'
import { resources } from './resources'
import { ServiceFactory } from './serviceFactory'

type Resources = typeof resources

/** `cardsService`, `projectsService`, …: one service for each resource. */
type ApiServices = {
  [Name in keyof Resources as `${Name}Service`]: ApiService<Resources[Name]>
}

declare module '@/app/registry' {
  interface Services extends ApiServices {}
}

const morvaneServices = module('morvaneServices').service('tarselServiceFactory', ServiceFactory)

for (const [resource, actions] of Object.entries(resources)) {
  // The name built here must keep the pattern of `ApiServices`: the casts hide any mismatch from
  // the compiler.
  morvaneServices.factory(
    `${resource}Service` as ServiceName,
    ({ tarselServiceFactory }) => tarselServiceFactory.make(resource, actions) as never,
  )
}

export default morvaneServices
