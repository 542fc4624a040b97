import { parseKeyValue } from './parseKeyValue'

declare module '@/app/registry' {
  interface Services {
    embedService: EmbedService
  }
}

/** Tells whether the application runs inside another page, where screens hide what surrounds them. */
export class EmbedService {
  readonly enabled: boolean
  /** A public form or a tracked request stands alone in the other page. */
  readonly pageOnly: boolean
  readonly bodyClassName: string

  constructor(address: Pick<Location, 'pathname' | 'search' | 'hash'> = location) {
    const [route = '', routeQuery = ''] = address.hash.slice(1).split('?')
    const keys = { ...parseKeyValue(routeQuery), ...parseKeyValue(address.search.slice(1)) }
    this.enabled = Boolean(keys.embed)
    this.pageOnly = this.enabled && /\/[fr]\//.test(address.pathname + route)
    this.bodyClassName = this.pageOnly ? 'embedded embedded-page-only' : 'embedded'
  }
}
