/*
 * Builds the publishing calendar of the editorial project as a list of stories that are handed to
 * tell at the end. Groups, fields and card types come first, because the stories refer to them,
 * either by object or by field name. In a story, through names the stages on its way, groups the
 * topics, and values the contents of its fields. Nothing is returned; the result lives in the
 * stored records.
 */
import { addContext } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { coverUrl } from '../files/files.ts'
import { addCardType, addField, type Story, tell } from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'
import { deep, pale } from './palette.ts'

/** What Harbour Press publishes, and when. */
export function addEditorialCards({ people, projects: { editorial } }: Sample): void {
  const { ada, chiara, elif_92: elif, nora } = people
  const board = topCardOf(editorial)
  // The groups are bound by position, so the names on the left and the titles below must keep the
  // same order.
  const [idea, writing, editing, ready, published] = addContext(
    editorial,
    { name: 'Stage', icon: 'pencil' },
    [
      { title: 'Idea', color: deep.slate },
      { title: 'Being written', color: deep.amber, card_state: 'in_progress' },
      { title: 'Being edited', color: deep.violet },
      { title: 'Ready', color: deep.blue, card_state: 'accepted' },
      { title: 'Published', color: deep.green, card_state: 'completed' },
    ],
  )
  // Stories such as "Bread from seawater" list two topics, hence one_group_per_card: false. The
  // underscore keeps people_ apart from the parameter people, which a const in this body could not
  // declare again.
  const [sea, food, people_, craft] = addContext(
    editorial,
    { name: 'Topic', one_group_per_card: false, icon: 'tags' },
    [
      { title: 'The sea', color: pale.blue },
      { title: 'Food', color: pale.orange },
      { title: 'People', color: pale.pink },
      { title: 'Craft', color: pale.green },
    ],
  )
  addField(editorial, 'members', 'Author')
  addField(editorial, 'date', 'Publication')
  addField(editorial, 'number', 'Words')
  // Both types come on top of the three project fields above and add their own, so the stories
  // fill Summary only on an article, and Partner or Talk only on an interview.
  const article = addCardType('Article', [editorial], { indicator: 'leaf' })
  addField(article, 'content', 'Summary')
  const interview = addCardType('Interview', [editorial], { indicator: 'bullhorn', card_color: '#f5f1fe' })
  addField(interview, 'text', 'Partner')
  addField(interview, 'date', 'Talk', { time: true })

  // The keys must match the field names given to addField above. Publication is a single date, so
  // start stays null. The offset is negative once a story has reached Published, as in on(-4,
  // elif, 1100), and zero or more before that.
  const on = (days: number, author: { id: number }, words: number) => ({
    Author: [author.id],
    Publication: { start: null, end: day(days) },
    Words: words,
  })
  const written = [idea, writing]
  const stories: Story[] = [
    {
      title: 'The last ferry to Sandholm',
      through: [...written, editing],
      groups: [sea, people_],
      type: article,
      age: 18,
      values: {
        ...on(3, elif, 1850),
        Summary: 'For forty years Inger has sold the tickets. In May she sells the last one.',
      },
      more: { image_cover_url: coverUrl('last ferry') },
      comments: [
        [nora, 4, 'Beautiful opening. The middle could lose two hundred words.'],
        [elif, 3, 'Cut the paragraph about the diesel, @nora. It hurt, but you are right.'],
        [ada, 2, 'Can we have one picture of the ticket machine?'],
      ],
      below: [
        { title: 'Check the years with the shipping company', state: 'completed' },
        { title: 'Picture rights' },
      ],
    },
    {
      title: 'Bread from seawater',
      through: written,
      groups: [sea, food],
      type: article,
      values: on(6, chiara, 1200),
      more: { image_cover_url: coverUrl('bread') },
    },
    {
      title: 'Who mends the nets?',
      through: written,
      groups: [craft, people_],
      type: interview,
      values: {
        ...on(10, elif, 900),
        Partner: 'Aino Laine',
        Talk: { start: `${day(1)} 13:00:00`, end: `${day(1)} 14:30:00` },
      },
    },
    {
      title: 'Soup for a storm',
      through: [...written, editing, ready],
      groups: [food],
      type: article,
      values: on(1, nora, 640),
      more: { image_cover_url: coverUrl('soup') },
    },
    {
      title: 'A harbour without cars',
      through: [...written, editing, ready],
      groups: [people_],
      type: article,
      values: on(0, ada, 1500),
    },
    {
      title: 'The sound of fog',
      through: [...written, ready, published],
      groups: [sea],
      type: article,
      values: on(-4, elif, 1100),
      more: { image_cover_url: coverUrl('editorial') },
    },
    {
      title: 'Three knots everybody should know',
      through: [...written, published],
      groups: [craft, sea],
      type: article,
      values: on(-11, chiara, 700),
    },
    {
      title: 'Breakfast at the fish market',
      through: [...written, published],
      groups: [food, people_],
      type: interview,
      values: { ...on(-18, nora, 980), Partner: 'The night shift' },
    },
    { title: 'A boat built in a kitchen', through: [idea], groups: [craft], type: article },
    { title: 'Letters that came by bottle', through: [idea], groups: [people_, sea], type: article },
    { title: 'What the lighthouse keeper reads', through: [idea], groups: [people_], type: interview },
  ]
  // The story is spread last so that it could replace by and followers. None of them does, so
  // every card gets nora as by, whoever its Author field names.
  for (const story of stories) tell(board, { by: nora, followers: [ada, elif], ...story })
}
