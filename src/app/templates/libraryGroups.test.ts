/*
 * Runs loadLibraryGroups against the test server and checks the grouping by tag, the owners
 * offered under each focus, and what remains after a failed request.
 */
import { expect, test } from 'vitest'
import { services } from '@/app/registry'
import { post } from '../../../server/testServer'
import { arriveAs } from './fixtures'
import { loadLibraryGroups } from './libraryGroups'

async function load() {
  const groups = loadLibraryGroups()
  const isWhole = await groups.done
  const titles = (tag: string) => groups.templatesByTags.get(tag)?.map(({ title }) => title)
  // The spread copies the groups as they are now. Tags and owners are replaced as answers come, so
  // a copy made before "done" would miss them.
  return { ...groups, isWhole, titles }
}

test('the templates of all pages stand under each of their tags, those without one last', async () => {
  await arriveAs('ada')
  const { tags, titles } = await load()
  expect(titles('Marketing')).toEqual(['Event plan', 'Content calendar'])
  expect(titles('Project management')).toEqual(['Event plan', 'Project plan'])
  expect(tags.at(-1)).toBe('Untagged')
  expect(titles('Untagged')).toEqual(['Moving house'])
})

test.each([
  ['none', ['Acme', 'Your private templates'], undefined],
  ['private', ['Your private templates'], ['Weekly review']],
  ['org', ['Acme'], ['Event plan']],
])('with the focus "%s", the templates of %o are offered', async (focus, owners, featured) => {
  await arriveAs('ada')
  const { appContext } = services
  // Set only after arriving, because arriveAs resets the context.
  if (focus === 'private') appContext.setFocusAsPrivate()
  if (focus === 'org') appContext.setFocusAsOrg(appContext.org!)
  const { orgs, featuredOrgTemplates } = await load()
  // Owners stand in the order in which their answers came, hence the sorting.
  expect(orgs.map(({ name }) => name).sort()).toEqual(owners)
  expect(featuredOrgTemplates?.map(({ title }) => title)).toEqual(featured)
  // Waits for a refresh under way, lest it run into the next test.
  await appContext.refreshing
})

test('a failure ends the loading and leaves what has arrived', async () => {
  await arriveAs('ada')
  await post('/test/rules', { path: '/template-library/used', status: 403 })
  const groups = loadLibraryGroups()
  expect(await groups.done).toBe(false)
  expect(groups.loading).toBe(false)
  // The first failure settles "done" while other answers may still be on their way, so the tags
  // are polled.
  await expect.poll(() => groups.tags).toContain('Sales')
})
