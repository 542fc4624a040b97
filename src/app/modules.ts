import activities from '@/app/activities'
import attributes from '@/app/attributes'
import card from '@/app/card'
import cardGroups from '@/app/card-groups'
import cardModels from '@/app/card-models'
import cardView from '@/app/card-view'
import cardsViews from '@/app/cards-views'
import common from '@/app/common'
import main from '@/app/main'
import org from '@/app/org'
import project from '@/app/project'
import board from '@/app/project/board'
import projectRoles from '@/app/project-roles'
import projectViews from '@/app/project-views'
import type { Module } from '@/app/registry'
import requests from '@/app/requests'
import routes from '@/app/routes'
import sidebar from '@/app/sidebar'
import user from '@/app/user'
import morvaneServices from '@/services'
import shell from '@/shell'

/** All modules. Their configuration steps, and later their run steps, run in this order. */
export const modules: Module[] = [
  common,
  main,
  shell,
  routes,
  sidebar,
  card,
  cardGroups,
  cardView,
  cardsViews,
  attributes,
  activities,
  cardModels,
  project,
  board,
  projectViews,
  projectRoles,
  requests,
  org,
  user,
  morvaneServices,
]
