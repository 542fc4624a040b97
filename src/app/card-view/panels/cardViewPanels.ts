import type { Component } from 'vue'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { _ } from '@/app/common/translation'
import { ExtensionList } from '@/app/common/extensionList'
import { lazy } from '@/app/common/lazy'
import type { Card } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardViewPanels: CardViewPanels
  }
}

export interface PanelOption {
  name: string
  title: string
  enabled(card: Card): boolean
  toggle(card: Card): void
}

/** A tab of the card view. */
export interface CardViewPanel {
  builtin: boolean
  /** Unique among the tabs of a card; for a custom tab, its container of fields. */
  name: string
  title: (card: Card) => string
  /** Shows the content. A tab without one shows its fields. */
  component?: Component
  options: PanelOption[]
  enabled?(card: Card): boolean
}

/** Kept on this device, for all cards of a workspace. */
function streamOption(name: string, title: string, byDefault = true): PanelOption {
  const keyOf = ({ project_id }: Card) => `card-view:stream:${name}:${project_id}`
  const enabled = (card: Card) => readLocal(keyOf(card), byDefault)
  return { name, title, enabled, toggle: (card) => writeLocal(keyOf(card), !enabled(card)) }
}

const CardViewChildren = lazy(() => import('../tabs/CardViewChildren.vue'))
const CardViewLogs = lazy(() => import('../tabs/CardViewLogs.vue'))
const CardViewStream = lazy(() => import('../tabs/CardViewStream.vue'))

const builtinPanels = new ExtensionList<CardViewPanel[]>(() => [
  {
    builtin: true,
    name: '__stream__',
    title: () => _('Activity'),
    component: CardViewStream,
    options: [
      streamOption('comments', _('Comments')),
      streamOption('logs', _('Logs')),
      streamOption('activities', _('Activities')),
      streamOption('reverse', _('Reverse'), false),
    ],
  },
  {
    builtin: true,
    name: '__children__',
    // A card that waits to be saved has no counters yet.
    title: ({ nb_finished_children = 0, nb_children = 0 }) =>
      _('Sub-cards ({finished}/{total})', { finished: nb_finished_children, total: nb_children }),
    component: CardViewChildren,
    options: [],
    enabled: ({ is_link }) => !is_link,
  },
  {
    builtin: true,
    name: '__logs__',
    title: () => _('Logs'),
    component: CardViewLogs,
    options: [],
  },
])

/** The tabs that a card view can have. */
export class CardViewPanels {
  /** Those that do not hold fields. */
  get(): CardViewPanel[] {
    return builtinPanels.get()
  }

  /** The tab of a container of fields. */
  createAttributesPanel(container: string): CardViewPanel {
    return {
      builtin: false,
      name: container,
      title: () => container,
      options: [],
    }
  }
}
