/*
 * Builds the toolbar items for a schema and arranges them in groups. The helpers pair each command
 * with an `enable` that tries the same command without dispatching, so a button is enabled just
 * when its command applies. The block styles are used twice: as items of their own and as the face
 * and rows of `headingMenu`.
 */
import { setBlockType, toggleMark, wrapIn } from 'prosemirror-commands'
import type { Attrs, MarkType, NodeType, Schema } from 'prosemirror-model'
import { wrapInList } from 'prosemirror-schema-list'
import { NodeSelection, type Command, type EditorState } from 'prosemirror-state'
import { _ } from '../../translation'
import { promptForImage, promptForLink } from '../prompts/editorPrompts'
import { MenuDropItem, renderDropdownItems } from './MenuDropItem'
import { MenuItem } from './MenuItem'

/**
 * At a bare cursor stored marks win: once bold is switched on there, the button is pressed before
 * anything is typed. In a range, one marked piece is enough.
 */
const hasMark =
  (type: MarkType) =>
  ({ selection: { empty, from, to, $from }, storedMarks, doc }: EditorState) =>
    empty ? !!type.isInSet(storedMarks ?? $from.marks()) : doc.rangeHasMark(from, to, type)

/**
 * The same index twice means that nothing is replaced: it asks whether the parent takes the node
 * at this spot.
 */
const canInsert =
  (type: NodeType) =>
  ({ selection: { $from } }: EditorState) =>
    $from.parent.canReplaceWith($from.index(), $from.index(), type)

/**
 * By ProseMirror's convention, a command without `dispatch` changes nothing and only answers
 * whether it could run.
 */
const command = (run: Command) => ({ run, enable: (state: EditorState) => run(state) })

const markItem = (type: MarkType, icon: string, title: string) =>
  MenuItem({ icon, title, ...command(toggleMark(type)), active: hasMark(type) })

const blockItem = (label: string, type: NodeType, attrs?: Attrs) =>
  MenuItem({
    label,
    ...command(setBlockType(type, attrs)),
    // Text counts only when the selection ends in the block where it starts, so one across two
    // headings has no active style. Attributes are compared too: a level 2 heading doesn't
    // activate "Header 1".
    active: ({ selection }) =>
      selection instanceof NodeSelection
        ? selection.node.hasMarkup(type, attrs)
        : selection.to <= selection.$from.end() && selection.$from.parent.hasMarkup(type, attrs),
  })

const listItem = (type: NodeType, icon: string, title: string) =>
  MenuItem({ icon, title, ...command(wrapInList(type)) })

export function buildMenuItems({ nodes, marks }: Schema) {
  const styles = {
    makeParagraph: blockItem(_('Normal'), nodes.paragraph),
    makeHead1: blockItem(_('Header 1'), nodes.heading, { level: 1 }),
    makeHead2: blockItem(_('Header 2'), nodes.heading, { level: 2 }),
    makeHead3: blockItem(_('Header 3'), nodes.heading, { level: 3 }),
    makeCodeBlock: blockItem(_('Code block'), nodes.code_block),
  }
  // Keeps the order written above, which is the order of the rows.
  const styleItems = Object.values(styles)
  const isLink = hasMark(marks.link)
  // Also serves as `select` below, so the button is hidden, not disabled, where wrapping is
  // impossible.
  const quote = wrapIn(nodes.blockquote)

  const items = {
    ...styles,
    headingMenu: MenuDropItem({
      title: _('Styles'),
      caret: true,
      // Falls back to "Normal" when no style is active, as with a selection across several blocks.
      render: ({ state }) =>
        styleItems.flatMap(({ spec }) => (spec.active?.(state) ? spec.label : [])).join(', ') || _('Normal'),
      content: (view) => renderDropdownItems(styleItems, view),
    }),
    toggleStrong: markItem(marks.strong, 'bold', _('Bold')),
    toggleEm: markItem(marks.em, 'italic', _('Italic')),
    toggleLink: MenuItem({
      icon: 'fa-link',
      title: _('Add or remove link'),
      // Without selected text, toggling the mark would only affect what is typed next.
      enable: ({ selection }) => !selection.empty,
      active: isLink,
      // `rest` must carry the view along, or `promptForLink` declines.
      run: (state, ...rest) => (isLink(state) ? toggleMark(marks.link) : promptForLink)(state, ...rest),
    }),
    insertImage: MenuItem({
      icon: 'image',
      title: _('Insert image'),
      enable: canInsert(nodes.image),
      run: promptForImage,
    }),
    wrapBulletList: listItem(nodes.bullet_list, 'list-ul', _('Bullet list')),
    wrapOrderedList: listItem(nodes.ordered_list, 'list-ol', _('Ordered list')),
    wrapBlockQuote: MenuItem({ icon: 'quote-left', title: _('Block quote'), run: quote, select: quote }),
  }
  const baseMenu = [items.headingMenu, items.toggleStrong, items.toggleEm]
  const insertMenu = [items.wrapBlockQuote, items.toggleLink, items.insertImage]
  const listMenu = [items.wrapBulletList, items.wrapOrderedList]
  // `fullMenu` is a list of groups, the form that `menuBar` takes.
  return { ...items, baseMenu, insertMenu, listMenu, fullMenu: [baseMenu, insertMenu, listMenu] }
}
