/*
 * Checks which of three versions count as unread for several stored marks and server versions,
 * with plain objects for the injected services.
 */
import { expect, it, vi } from 'vitest'
import { ReleaseNotes } from './releaseNotes'

// The last case has no usable version anywhere, which logs a warning.
vi.spyOn(console, 'warn').mockImplementation(() => {})

it.each([
  { who: 'a new user', unread: [] },
  { who: 'a user of workspaces', onboarded: ['project'], unread: ['8.12.0', '10.0.0'] },
  { who: 'a reader of 8.12', read: '8.12.0', unread: ['10.0.0'] },
  { who: 'a reader of a beta', read: '9.1.0-beta', unread: ['10.0.0'] },
  { who: 'an odd mark on a 9.0 server', read: 'dev', version: '9.0.0-rc1', unread: ['10.0.0'] },
  { who: 'an odd mark on an odd server', read: 'dev', version: 'main', unread: [] },
])('$who has $unread to read', ({ onboarded = [], read, version, unread }) => {
  // Other keys give null, so only `onboarded` can make somebody an earlier user here.
  const get = (key: string) => (key === 'release_notes_version_read' && read) || null
  const notes = new ReleaseNotes({
    config: { version },
    currentUser: { onboarded },
    currentUserAppParams: { get },
  })
  const versions = ['7.0.0', '8.12.0', '10.0.0']
  expect(versions.filter((each) => !notes.isReleaseNotesForVersionRead(each))).toEqual(unread)
})
