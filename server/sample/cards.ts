/*
 * Fills the sample workspaces by running the builders one after another, then settles what depends
 * on the finished data: the counters first, then the formula fields of each card type.
 */
import { recount } from '../cards/rules/counters.ts'
import { judgeFormula } from '../cards/rules/definitions.ts'
import { db } from '../db.ts'
import { addEditorialCards } from './cardsEditorial.ts'
import { addLaunchCards } from './cardsLaunch.ts'
import { addSmallBoards } from './cardsSmall.ts'
import { addSupportCards } from './cardsSupport.ts'
import { addConversations } from './conversations.ts'
import type { Sample } from './index.ts'
import { addOddities } from './oddities.ts'

/** Contexts, groups, card types, fields and cards of the workspaces, with their comments and logs. */
export function addCards(sample: Sample): void {
  addLaunchCards(sample)
  addSupportCards(sample)
  addEditorialCards(sample)
  addSmallBoards(sample)
  addOddities(sample)
  addConversations(sample)
  recount()
  // Each formula is judged against the projects that use its type, so this waits until the
  // builders have added types and fields.
  for (const { attributes, used_by } of db.models.all()) {
    const users = db.projects.where(({ id }) => used_by.includes(id))
    for (const field of attributes) if (field.type === 'formula') judgeFormula(field, users)
  }
}
