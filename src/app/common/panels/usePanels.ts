import { computed, shallowRef, unref, type Component, type MaybeRef } from 'vue'
import type { ExtensionList } from '../extensionList'

/** An entry in a list of settings panels. The subject is what the settings are about. */
export interface SettingsPanelSpec<Subject = void> {
  name: string
  title: string
  component: Component
  icon?: string
  /** Without it, the panel is always offered. */
  enabled?: (subject: Subject) => boolean
}

/**
 * The panels that are offered, and the one that shows: the one asked for, else the first. The list is read once; the
 * rules are asked again when what they read changes, so a right that is withdrawn takes its panel along.
 */
export function usePanels<Subject>(
  list: ExtensionList<SettingsPanelSpec<Subject>[]>,
  subject: MaybeRef<Subject>,
  name?: string,
) {
  const entries = list.get()
  const asked = shallowRef(name)
  const panels = computed(() => entries.filter(({ enabled }) => enabled?.(unref(subject)) ?? true))
  const current = computed({
    get: () => panels.value.find(({ name }) => name === asked.value) ?? panels.value.at(0),
    set: (panel) => (asked.value = panel?.name),
  })
  return { panels, current, asked }
}
