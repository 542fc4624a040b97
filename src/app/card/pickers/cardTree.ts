import { _ } from '@/app/common/translation'
import type { Id, Project } from '@/services/records'
import type { TreeRow } from './treeRow'

/** A card in the server's outline of a workspace. */
export interface HierarchyNode {
  id: Id
  text: string
  type?: string
  children?: HierarchyNode[]
}

export interface TreeNode extends TreeRow {
  type: 'new' | 'project' | 'card' | 'link' | 'leave' | 'placeholder'
  card_id?: Id
  text: string
  /** Those of a workspace are absent until it was opened. */
  children?: TreeNode[]
}

export function createProjectsTree(projects: readonly Project[], withSaveOption?: boolean): TreeNode[] {
  const nodes = projects.map(({ title, top_level_card: { id } }): TreeNode => {
    return { key: String(id), level: 1, type: 'project', card_id: id, text: title, isOpen: false }
  })
  return withSaveOption
    ? [{ key: 'new', level: 1, type: 'new', text: _('Save as new workspace') }, ...nodes]
    : nodes
}

export function formatChildren(parent: TreeNode, children: readonly HierarchyNode[]): TreeNode[] {
  const level = parent.level + 1
  return children.map(({ id, text, type, children: below }) => {
    const node: TreeNode = { key: `${parent.key}-${id}`, level, type: 'leave', card_id: id, text }
    if (!below) return node
    node.isOpen = false
    node.type = type === 'link' ? 'link' : 'card'
    // What lies below a link belongs to the card that it points to, and is chosen there.
    node.children =
      type === 'link'
        ? [{ key: `${node.key}-`, level: level + 1, type: 'placeholder', text: '…', isDisabled: true }]
        : formatChildren(node, below)
    return node
  })
}

export const unfolded = (nodes: readonly TreeNode[]): TreeNode[] =>
  nodes.flatMap((node) => (node.isOpen && node.children ? [node, ...unfolded(node.children)] : node))
