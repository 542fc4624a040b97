/*
 * Two editor commands that ask for a link or a picture and change the document only when the form
 * is submitted. Without a view they answer false and open nothing. Their callbacks use
 * `view.state` instead of the state given at the start, which may be outdated by then.
 */
import { toggleMark } from 'prosemirror-commands'
import { NodeSelection, type Command } from 'prosemirror-state'
import { _ } from '../../translation'
import type { PictureAttrs } from '../markdown/schema'
import { TextField } from './Field'
import { openPrompt } from './openPrompt'

const withScheme = (address: string) => (/^https?:\/\//i.test(address) ? address : `http://${address}`)

export const promptForLink: Command = ({ schema }, _dispatch, view) => {
  if (!view) return false
  openPrompt(view, {
    title: _('Create a link'),
    fields: {
      href: new TextField({ label: _('Link target'), required: true, clean: withScheme }),
      title: new TextField({ label: _('Title') }),
    },
    callback({ href, title }) {
      toggleMark(schema.marks.link, { href, title: title || null })(view.state, view.dispatch)
      view.focus()
    },
  })
  return true
}

export const promptForImage: Command = ({ schema, selection, doc }, _dispatch, view) => {
  if (!view) return false
  const { image } = schema.nodes
  const isImage = selection instanceof NodeSelection && selection.node.type === image
  // A selected picture fills the form with its own values; otherwise the selected text is offered
  // as the description.
  const { src, title, alt }: Partial<PictureAttrs> = isImage
    ? selection.node.attrs
    : { alt: doc.textBetween(selection.from, selection.to, ' ') }
  openPrompt(view, {
    title: _('Insert image'),
    fields: {
      src: new TextField({ label: _('Location'), required: true, value: src }),
      title: new TextField({ label: _('Title'), value: title }),
      alt: new TextField({ label: _('Description'), value: alt }),
    },
    callback(attrs) {
      // This replaces a selected picture too, so editing one and inserting one are the same step.
      view.dispatch(view.state.tr.replaceSelectionWith(image.create(attrs)))
      view.focus()
    },
  })
  return true
}
