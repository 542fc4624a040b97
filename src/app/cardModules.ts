import activities from '@/app/activities/withCards'
import attributes from '@/app/attributes'
import cardGroups from '@/app/card-groups/withCards'
import cardModels from '@/app/card-models/withCards'
import cardView from '@/app/card-view'
import cardFollow from '@/app/card/follow/withCards'
import cardPickers from '@/app/card/pickers/withCards'
import card from '@/app/card/withCards'
import cardsViews from '@/app/cross-project-views/withCards'
import options from '@/app/common/options/withCards'
import common from '@/app/common/withCards'
import globalSearch from '@/app/global-search/withCards'
import main from '@/app/main/withCards'
import orgSettings from '@/app/org-settings/withCards'
import org from '@/app/org/withCards'
import projectRoles from '@/app/project-roles/withCards'
import projectSettings from '@/app/project-settings/withCards'
import projectTransfer from '@/app/project-settings/transfer'
import projectViews from '@/app/project-views'
import board from '@/app/project/board/withCards'
import projectOptions from '@/app/project/options/withCards'
import project from '@/app/project/withCards'
import reports from '@/app/reports/withCards'
import requests from '@/app/requests/withCards'
import sidebar from '@/app/sidebar/withCards'
import viewModes from '@/app/view-modes'
import integrations from '@/integrations'

/**
 * What comes with the first screen that shows cards: fields, menus, modes, the card view. A module that also has
 * something for the start keeps this share of it in its `withCards.ts`.
 */
export default [
  common,
  main,
  attributes,
  activities,
  card,
  cardView,
  project,
  board,
  viewModes,
  projectViews,
  options,
  cardGroups,
  cardModels,
  cardFollow,
  cardPickers,
  cardsViews,
  globalSearch,
  org,
  orgSettings,
  projectOptions,
  projectRoles,
  projectTransfer,
  projectSettings,
  reports,
  requests,
  sidebar,
  ...integrations,
]
