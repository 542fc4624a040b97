/*
 * Builds a workspace whose Stage context has groups on the main board and further ones on two
 * sub-boards. Titles such as 'Painting' occur on both, as separate groups of one context.
 */
import { archive } from '../cards/rules/changes.ts'
import { addContext, insertGroup } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db } from '../db.ts'
import { createProject } from '../projects/create.ts'
import { tell } from './cardsTools.ts'
import type { Sample } from './index.ts'

/** From the days when every board had groups of its own: opening it offers the conversion. */
export function addOlderWorkspace({ people: { chiara } }: Sample): void {
  const project = createProject(chiara, { title: 'Old fair stand', owner: { type: 'user', id: chiara.id } })
  const board = topCardOf(project)
  const [todo, done] = addContext(project, { name: 'Stage', scope: 'card' }, ['To do', 'Done'])
  const stage = db.groupTypes.need(todo.type_id)
  // Makes a card that is itself a board, places it under 'To do', and gives it its own groups of
  // the same context. The const tuple keeps card and groups apart for the type checker.
  const subBoard = (title: string, titles: string[]) => {
    const card = tell(board, { title, through: [todo], more: { board_created: true } })
    return [card, titles.map((title) => insertGroup(stage, card, { title }))] as const
  }
  const [walls, [painting, paid]] = subBoard('Walls', ['Painting', 'Paid', 'Done', 'Some day'])
  const [lamps] = subBoard('Lamps', ['Painting', 'Some day'])
  tell(board, { title: 'Book the hall', through: [done] })
  tell(walls, { title: 'Back wall', through: [painting] })
  archive(tell(walls, { title: 'Plywood', through: [paid] }))
  // Passing lamps ties this second context to that sub-board.
  addContext(project, { name: 'Supplier', scope: 'card' }, ['Nordlicht'], lamps)
}
