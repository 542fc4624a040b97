/*
 * Checks who is told of what happens on a card, through the unread notifications, the inbox, the
 * streams and the calendar feeds. Before each test ben makes a project, invites ada and chiara,
 * and adds a card that chiara follows; ada does not follow it, and nora stays outside. The tests
 * then act as one person and compare what the others see, as lists of verbs.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Activity, Project, ProjectMember } from '../../src/services/records.ts'
import { as } from '../testServer.ts'

/**
 * Takes the method and path as one line and demands a 200, so a step of the preparation that fails
 * stops the test there, with that line as the message.
 */
async function send<Answer = { id: number }>(user: string, line: string, body?: object): Promise<Answer> {
  const [method, path] = line.split(' ')
  const { status, data } = await (await as(user))(path, { method, body })
  expect(status, line).toBe(200)
  return data as Answer
}

let project: Project
let card: { id: number }

// The steps build on each other: the card needs the project's top card, and chiara is invited
// before she follows the card.
beforeEach(async () => {
  project = await send<Project>('ben', 'POST /projects', { title: 'Trial' })
  await send('ben', `POST /projects/${project.id}/invites`, { email_or_usernames: ['ada', 'chiara'] })
  card = await send('ben', `POST /cards/${project.top_level_card_id}/children`, { title: 'Lamp' })
  await send('chiara', `POST /cards/${card.id}/subscription`, {})
})

/**
 * Activities of other projects are dropped, so that the sample data can't disturb the expected
 * lists.
 */
const verbs = (activities: Activity[]) =>
  activities.filter(({ project_id }) => project_id === project.id).map(({ verb }) => verb)
const unread = async (user: string) => verbs(await send(user, 'GET /notifications'))
const inbox = async (user: string) =>
  verbs((await send<{ activities: Activity[] }>(user, 'GET /inbox')).activities)

it('tells a mention to those named who may read it, and as a comment to followers', async () => {
  await send('ben', `POST /cards/${card.id}/comments`, { message: '@ada and @nora, is it bright enough?' })
  // The rows stand in the order of the names. Nora is named but has no access, and ben wrote the
  // comment himself, so both lists are empty.
  expect(await Promise.all(['ada', 'chiara', 'nora', 'ben'].map(unread))).toEqual([
    ['MENTION'],
    ['CREATE'],
    [],
    [],
  ])

  await send('ada', 'DELETE /notifications', {})
  expect(await unread('ada')).toEqual([])
  // Clearing marks as read and does not empty the inbox. Chiara's older CREATE is that of the card
  // itself, from before she followed it: the feed goes by the cards that someone follows now.
  expect(await Promise.all(['ada', 'chiara', 'nora'].map(inbox))).toEqual([
    ['MENTION'],
    ['CREATE', 'CREATE'],
    [],
  ])
  expect(verbs(await send('chiara', `GET /projects/${project.id}/activities`))).not.toContain('MENTION')
})

it('tells those whom the comment of an automation names', async () => {
  const board = `/cards/${project.top_level_card_id}`
  const context = await send('ben', `POST /projects/${project.id}/group-types`, { name: 'Status' })
  const column = await send('ben', `POST ${board}/groups`, { type_id: context.id, title: 'This week' })
  const options = { message: '@ada please call back' }
  // The action has to be on the column before the card moves into it, since the move is what sets
  // it off.
  await send('ben', `POST ${board}/groups/${column.id}/actions`, { action: 'post_comment', options })
  await send('ben', `POST /cards/${card.id}/relocate`, { group_id: [column.id] })
  expect(await unread('ada')).toEqual(['MENTION'])
})

// The first row reaches everybody but ada, who writes it. The second names a role, with its space
// in another place than in “Head of Light”. In the third, the name stands in code and in a link,
// and neither counts.
it.each([
  ['@all, come here', ['ben', 'chiara']],
  ['@@headof light, come here', ['chiara']],
  ['Type `@chiara`, or see [@chiara](https://example.com/@chiara)', []],
])('reaches whom “%s” names', async (message, named) => {
  const role = await send('ben', 'POST /roles', { name: 'Head of Light' })
  const members = await send<ProjectMember[]>('ben', `GET /projects/${project.id}/members`)
  // The route takes the number of the membership, not that of the user.
  const { id } = members.find(({ user }) => user?.username === 'chiara')!
  await send('ben', `PUT /projects/${project.id}/members/${id}`, { role_id: role.id })
  await send('ada', `POST /cards/${card.id}/comments`, { message })
  const readers = ['ada', 'ben', 'chiara']
  const told = await Promise.all(readers.map(unread))
  // Chiara follows the card and may have a CREATE instead, so the test looks for a MENTION and not
  // for an empty list.
  expect(readers.filter((_, index) => told[index].includes('MENTION'))).toEqual(named)
})

it('tells those whom an edit adds, and nobody twice', async () => {
  const comments = `/cards/${card.id}/comments`
  const { id } = await send('ben', `POST ${comments}`, { message: 'Is it bright, @ada?' })
  await send('ada', 'DELETE /notifications', {})
  await send('ben', `PUT ${comments}/${id}`, { message: 'Is it bright, @ada and @chiara?' })
  // Ada was named before the edit and is not told again. Chiara's earlier CREATE for this comment
  // gives way to the MENTION, which is why she has one entry and not two.
  expect(await Promise.all(['ada', 'chiara'].map(unread))).toEqual([[], ['MENTION']])
  const onCard = async (user: string) => verbs(await send(user, `GET /cards/${card.id}/stream`))
  const mentions = (await Promise.all(['ada', 'chiara', 'ben'].map(onCard))).map(
    (all) => all.filter((verb) => verb === 'MENTION').length,
  )
  // Ben wrote the comment and is not named in it, so his stream of the same card has no MENTION.
  expect(mentions).toEqual([1, 1, 0])
  // The CREATE that chiara still has is that of the card, not of the comment.
  expect(await Promise.all(['ada', 'chiara'].map(inbox))).toEqual([['MENTION'], ['MENTION', 'CREATE']])

  const [notes] = await send<{ id: number }[]>('ben', `POST /projects/${project.id}/attributes`, {
    attributes: [{ type: 'content', name: 'Notes' }],
  })
  // The second value names the same person as the first, so it must not add a notification.
  for (const value of ['Ask @ada', 'Ask @ada again'])
    await send('ben', `POST /cards/${card.id}/attributes/${notes.id}`, { value })
  expect(await unread('ada')).toEqual(['MENTION'])
})

it('keeps from the former workspace of a card what is said on it now', async () => {
  const comments = `/cards/${card.id}/comments`
  const { id } = await send('ben', `POST ${comments}`, { message: 'Look, @ada' })
  const own = await send<Project>('ben', 'POST /projects', { title: 'Own' })
  // Ada is no member of the project that the card moves to. Her earlier mention is hidden as well,
  // because an activity is shown only to those who can open both its own project and the card's
  // present one.
  await send('ben', `POST /cards/${card.id}/relocate`, { parent_id: own.top_level_card_id })
  await send('ben', `PUT ${comments}/${id}`, { message: 'Our secret' })
  expect(await Promise.all([unread('ada'), inbox('ada')])).toEqual([[], []])
  const journal = await send('ada', `GET /projects/${project.id}/activities`)
  expect(JSON.stringify(journal)).not.toContain('secret')
})

it("keeps one's own answer with the card that it answers", async () => {
  await send('ada', `POST /cards/${card.id}/comments`, { message: 'Nobody has asked me' })
  // A comment of one's own is no news by itself; it appears once something else on the card is.
  expect(await inbox('ada')).toEqual([])
  await send('ben', `POST /cards/${card.id}/comments`, { message: 'Red or blue, @ada?' })
  await send('ada', `POST /cards/${card.id}/comments`, { message: 'Blue, @ben' })
  // The newest comes first: her answer, ben's question, then her first comment, which the question
  // has brought into the feed.
  expect(await inbox('ada')).toEqual(['CREATE', 'MENTION', 'CREATE'])
})

it('tells followers of changes in batches, and that their card is gone', async () => {
  await send('ben', `POST /projects/${project.id}/batch`, { operation: 'archive', card_ids: [card.id] })
  await send('ben', `DELETE /cards/${card.id}`, {})
  // The DELETE is still shown although its card is gone: the project noted in the activity then
  // decides who may see it.
  expect(await unread('chiara')).toEqual(['ARCHIVE', 'DELETE'])
})

it("feeds a calendar with the user's own cards", async () => {
  // The feed is fetched without a token, as a calendar program would do it, so the address alone
  // must be enough to find the user.
  const feed = await (await fetch(await send<string>('ada', 'GET /calendar-url'))).text()
  expect(feed).toContain('SUMMARY:Compare three couriers')
  expect(feed).not.toContain('SUMMARY:A logo that works at 16 pixels')
})

it('feeds a calendar for each search', async () => {
  for (const word of ['couriers', 'logo']) {
    const { url } = await send<{ url: string }>('ada', `GET /search/ical-url?q=${word}`)
    const feed = await (await fetch(url)).text()
    // The same event is expected for one word and must be absent for the other, which shows that
    // each address keeps its own search.
    expect(feed.includes('SUMMARY:Compare three couriers')).toBe(word === 'couriers')
  }
})
