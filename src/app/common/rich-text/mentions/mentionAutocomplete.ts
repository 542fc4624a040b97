/*
 * Keeps the offer for a half-typed mention in plugin state and shows it as a popup. Each
 * transaction passes through `popupAfter`, which opens, refreshes, keeps or closes that state, and
 * the plugin's view then mounts or removes the list to match. Keys, picks in the list and blur run
 * commands that put the next state into the transaction's meta.
 */
import { keydownHandler } from 'prosemirror-keymap'
import { Plugin, PluginKey, type Command, type EditorState, type Transaction } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { h, shallowRef } from 'vue'
import { addClosable } from '../../layers/closing'
import { mountApart } from '../../layers/mountApart'
import MentionTooltipDrop from './MentionTooltipDrop.vue'
import { lineBefore, scanForMention, type Completion } from './scanForMention'

type Popup = (Completion & { selected: number }) | null

const key = new PluginKey<Popup>('mentionAutocomplete')

/** Goes by what has changed and not by keys, of which the keyboards of phones say nothing. */
function popupAfter(tr: Transaction, open: Popup, state: EditorState): Popup {
  const told = tr.getMeta(key) as Popup | undefined
  // Null is an answer too: it closes the popup. Only undefined leaves the decision to what has
  // changed.
  if (told !== undefined) return told
  // Without an edit, the popup stays until the cursor leaves the end of the mention.
  if (!tr.docChanged) return tr.selectionSet && state.selection.from !== open?.to ? null : open

  const hasGrown = tr.doc.content.size > tr.before.content.size
  // Deleting back to an at sign opens nothing, nor does text that is pasted or dropped, which
  // carries a `uiEvent`.
  if (!open && (!hasGrown || tr.getMeta('uiEvent'))) return null
  const found = scanForMention(state)
  const line = lineBefore(state)
  const endsInWord = /[@\p{L}\p{N}_]$/u.test(line)
  if (found && (open || endsInWord)) return { ...found, selected: 0 }
  // A blank or a sign doesn't end it yet; the next letter does.
  const isInLine = open && state.selection.from - line.length <= open.from
  return isInLine && hasGrown && !endsInWord ? open : null
}

/**
 * The command answers false while no popup is open, so Enter, Tab and the arrows keep their usual
 * work in the text.
 */
const withPopup =
  (change: (tr: Transaction, open: NonNullable<Popup>) => Transaction): Command =>
  (state, dispatch) => {
    const open = key.getState(state)
    if (open) dispatch?.(change(state.tr, open))
    return !!open
  }

const close = withPopup((tr) => tr.setMeta(key, null))

const selectMention = (index: number | 'up' | 'down') =>
  withPopup((tr, open) => {
    const { length } = open.candidates
    // Up adds `length - 1` so that the remainder is never taken of a negative number: of 4, up
    // from 0 gives 3, and down from 3 gives 4 % 4 = 0.
    const selected = typeof index === 'number' ? index : open.selected + (index === 'up' ? length - 1 : 1)
    return tr.setMeta(key, { ...open, selected: selected % length })
  })

const applyCompletion = (index?: number) =>
  withPopup((tr, { candidates, selected, from, to }) => {
    const { schema } = tr.doc.type
    // The mention and the blank behind it take the marks of the typed word, so bold text stays
    // bold.
    const marks = tr.doc.resolve(to).marks()
    const mention = schema.nodes.mention.create(
      { username: candidates[index ?? selected].username },
      null,
      marks,
    )
    return tr
      .replaceWith(from, to, [mention, schema.text(' ', marks)])
      .setMeta(key, null)
      .scrollIntoView()
  })

const run = (view: EditorView, command: Command) => command(view.state, view.dispatch)

function showPopup(view: EditorView) {
  const popup = shallowRef<Popup>()
  let hide: (() => void) | undefined
  const List = () =>
    popup.value &&
    h(MentionTooltipDrop, {
      view,
      completion: popup.value,
      selected: popup.value.selected,
      onSelect: (index: number) => run(view, selectMention(index)),
      onPick: (index: number) => run(view, applyCompletion(index)),
    })
  function show(): () => void {
    const unmount = mountApart(document.body.appendChild(document.createElement('div')), List)
    const forget = addClosable({ close: () => run(view, close) })
    return () => {
      forget()
      unmount()
    }
  }
  function destroy(): void {
    hide?.()
    hide = undefined
  }
  function update(): void {
    popup.value = key.getState(view.state)
    // Mounts once for each opening; later changes reach the mounted list through `popup`.
    if (popup.value) hide ??= show()
    else destroy()
  }
  return { update, destroy }
}

/** Offers who can be mentioned while an at sign and a name are typed. Comes first, for its keys. */
export const mentionAutocompletePlugins = (): Plugin[] => [
  new Plugin<Popup>({
    key,
    state: { init: () => null, apply: (tr, open, _before, state) => popupAfter(tr, open, state) },
    view: showPopup,
    props: {
      handleKeyDown: keydownHandler({
        ArrowUp: selectMention('up'),
        ArrowDown: selectMention('down'),
        Enter: applyCompletion(),
        Tab: applyCompletion(),
      }),
      handleDOMEvents: {
        // The answer is dropped, as true would keep the editor from its own handling of the blur.
        blur: (view) => void run(view, close),
        keydown(view, event) {
          if (event.key === 'Escape' && run(view, close)) event.preventDefault()
        },
      },
    },
  }),
]
