/*
 * Collects the modules of the first screen in one ordered list and defines the bundle 'cards',
 * whose code is reached through a dynamic import and is not in that list.
 */
import activities from '@/app/activities'
import admin from '@/app/admin'
import card from '@/app/card'
import cardGroups from '@/app/card-groups'
import cardModels from '@/app/card-models'
import cardsViews from '@/app/cross-project-views'
import common from '@/app/common'
import { defineBundle } from '@/app/common/lazy/bundles'
import globalSearch from '@/app/global-search'
import main from '@/app/main'
import onboarding from '@/app/onboarding'
import org from '@/app/org'
import orgSettings from '@/app/org-settings'
import orgDialogs from '@/app/org/dialogs'
import project from '@/app/project'
import board from '@/app/project/board'
import projectRoles from '@/app/project-roles'
import projectSettings from '@/app/project-settings'
import projectCreator from '@/app/project-settings/create'
import type { Module } from '@/app/registry'
import reports from '@/app/reports'
import requests from '@/app/requests'
import routes from '@/app/routes'
import sidebar from '@/app/sidebar'
import templates from '@/app/templates'
import user from '@/app/user'
import account from '@/app/user/account'
import morvaneServices from '@/services'
import shell from '@/shell'

/** The modules that the first screen needs. Their configuration steps, and later their run steps, run in this order. */
export const modules: Module[] = [
  common,
  main,
  shell,
  routes,
  sidebar,
  card,
  cardGroups,
  cardsViews,
  globalSearch,
  activities,
  cardModels,
  project,
  board,
  projectRoles,
  projectSettings,
  projectCreator,
  reports,
  requests,
  org,
  orgDialogs,
  orgSettings,
  user,
  account,
  admin,
  templates,
  onboarding,
  morvaneServices,
]

// The import sits in a function, so cardModules is requested only when that function is called; a
// static import would load it together with this list. names.test.ts leaves out exactly this form,
// a quoted name and an arrow function with the import, when it follows imports. Written
// differently, cardModules would count as reached from here.
defineBundle('cards', () => import('./cardModules'))
