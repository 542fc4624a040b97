/*
 * Builds the addresses of a map image and of a map search. Both encode the location, so an
 * ampersand in it starts no new parameter.
 */
import { maps } from '@/links'
import type { Attribute } from '@/services/records'

export function mapImageUrl(location: string, { position }: Attribute): string {
  const query = new URLSearchParams({
    location,
    size: String(position) === '' ? '200,100' : '700,300',
    type: 'map',
    zoom: '10',
    imagetype: 'jpeg',
    showicon: 'red_1',
  })
  return `${maps.STATIC_MAP_URL}?key=${maps.STATIC_MAP_API_KEY}&${query}`
}

export function mapSearchUrl(location: string): string {
  // `set` keeps the other parameters of the base address.
  const url = new URL(maps.MAP_SEARCH_URL)
  url.searchParams.set('q', location)
  return url.href
}
