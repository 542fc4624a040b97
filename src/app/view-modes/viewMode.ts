import type { Component } from 'vue'

/** What any view in a mode has, of a board as well as across workspaces. An absent flag means no. */
export interface ViewMode {
  /** What the `mode` of a saved view holds. */
  name: string
  title: string
  icon?: string
  color?: string
  /** Draws the view. */
  component?: Component
  /** The mode's part of the top bar. */
  navComponent?: Component
  category?: string
  /** Filters apply. */
  filterable?: boolean
  groupable?: boolean
  /** Offers swimlanes. */
  groupableTwice?: boolean
  mobileReadOnly?: boolean
}
