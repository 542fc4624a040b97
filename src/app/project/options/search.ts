import type { WatchSource } from 'vue'
import type { WidgetSettings } from '@/app/common/options'
import { services } from '@/app/registry'

/** Options of a report that spans workspaces name things as searches do: by name. */
export const isSearch = ({ filter, filter_scopes }: WidgetSettings): boolean => !!(filter_scopes || filter)

export const scopesOf = ({ filter_scopes }: WidgetSettings) =>
  services.customSerializer.filterScopesToString(filter_scopes)

/** What tells that the options speak of another search. */
export const searchSources = (settings: () => WidgetSettings): WatchSource[] => [
  () => settings().filter,
  () => scopesOf(settings()),
]
