import { live } from '@/app/live'
import { reaches } from '@/app/org/orgRights'
import type { Org } from '@/services/records'

/** The contexts, card types and fields that its workspaces share. */
export const mayEditTypes = (org: Org): boolean => reaches(org, 'manager') && !live(org).locked

/** Its roles and integrations. */
export const mayAdminister = (org: Org): boolean => reaches(org, 'admin') && !live(org).locked
