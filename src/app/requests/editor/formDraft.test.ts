/*
 * Tests how a form draft keeps its fields and the e-mail settings that point at them by position.
 * Those positions must follow their fields when the user reorders them, when a save leaves fields
 * out and when two people's changes are merged.
 */
import { expect, it } from 'vitest'
import type { Attribute, RequestFormField } from '@/services/records'
import { draftOf, formToSave, mergeDrafts, setFields } from './formDraft'

const asking = (id: number, type: Attribute['type']): RequestFormField => ({
  type: 'attribute',
  label: type,
  attribute: { id, type, name: type },
})
const draft = (fields: RequestFormField[], settings = {}) => draftOf({ project_id: 1, fields, ...settings })

it('keeps the e-mail settings on their fields when those move, and falls back when they go', () => {
  const form = draft([{ type: 'header' }, { type: 'title' }, asking(7, 'email'), asking(8, 'files')], {
    anonymous_email_field_idx: 2,
  })
  // Only the sender's position was given; the draft itself finds the title at 1 and the files at
  // 3.
  expect(form).toMatchObject({ email_subject_field_idx: 1, email_attachments_field_idx: 3 })
  const [header, title, email, files] = form.fields

  // The e-mail field moves from 2 to 0, and its setting with it. The body stays null, as no field
  // of type 'content' exists yet.
  setFields(form, [email, files, header, title])
  expect(form).toMatchObject({
    anonymous_email_field_idx: 0,
    email_attachments_field_idx: 1,
    email_subject_field_idx: 3,
    email_body_field_idx: null,
  })

  // With the title gone, the subject falls back to the content field at 1. Nothing can replace the
  // e-mail and files fields, so their settings become null.
  setFields(form, [header, asking(9, 'content')])
  expect(form).toMatchObject({
    anonymous_email_field_idx: null,
    email_attachments_field_idx: null,
    email_subject_field_idx: 1,
  })
})

// The browser capture has no attribute to be saved in and is left out, which moves the e-mail
// field from 1 to 0.
it('sends card fields by id, without ignored captures, and counts positions in what is sent', () => {
  const captured = { ...asking(5, 'text'), type: 'os' }
  const form = draft([{ type: 'browser' }, asking(7, 'email'), captured], { anonymous_email_field_idx: 1 })
  const sent = formToSave(form)
  expect(sent.fields).toEqual([
    { type: 'attribute', label: 'email', attribute_id: 7 },
    { type: 'os', attribute_id: 5 },
  ])
  expect(sent.anonymous_email_field_idx).toBe(0)
  // A refused save goes on with the draft.
  expect([form.fields.length, form.anonymous_email_field_idx]).toEqual([3, 1])
})

it("lays the user's changes over what a colleague has saved meanwhile", () => {
  const stored = { name: 'Old', email_required: false, anonymous_email_field_idx: 1 }
  const title = { id: 1, type: 'title', label: 'Title' }
  const email = { id: 2, ...asking(7, 'email') }
  const original = draft([title, email], stored)
  const edited = draft([title, email], { ...stored, name: 'Mine' })
  edited.fields[0].label = 'Subject'
  setFields(edited, edited.fields.toSpliced(1, 0, asking(8, 'text')))
  const theirs = draft([{ id: 3, type: 'header' }, title, email], {
    ...stored,
    email_required: true,
    anonymous_email_field_idx: 2,
  })

  // Settings the user left alone take the colleague's value. The colleague's new header goes
  // behind the user's fields, so the e-mail field ends at 2, after 'Subject' and 'text'.
  const merged = mergeDrafts({ original, edited, stored: theirs })
  expect(merged).toMatchObject({ name: 'Mine', email_required: true, anonymous_email_field_idx: 2 })
  expect(merged.fields.map(({ label, type }) => label ?? type)).toEqual([
    'Subject',
    'text',
    'email',
    'header',
  ])
})
