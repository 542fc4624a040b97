/*
 * Turns written plans into template projects, complete with columns, labels, fields, cards and
 * three views. addTemplate does this for one plan and returns the stored project, so that
 * addTemplates can add what only published templates have: the library flag, a cover and a
 * preview. Within a project the order is fixed: columns, labels and fields must exist before the
 * cards that refer to them. The counters are recounted once, after the last template.
 */
import { recount } from '../cards/rules/counters.ts'
import { addContext } from '../cards/rules/groups.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { coverUrl } from '../files/files.ts'
import { createProject } from '../projects/create.ts'
import { createUser } from '../user/users.ts'
import { addChoices, addField, tell } from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'
import { deep, pale } from './palette.ts'
import { addView } from './views.ts'

/**
 * The places count: ['List the risks', 'Normal', 9] is labelled Normal and due in nine days. A due
 * date without a label would need an explicit undefined in between.
 */
type PlannedCard = [title: string, label?: string, dueInDays?: number]

interface Plan {
  title: string
  icon: string
  color: string
  tags: string[]
  description: string
  /** The name of the field that sorts the cards, besides their column. */
  labelled: string
  /** The last column is that of finished cards. */
  columns: Record<string, PlannedCard[]>
}

/**
 * The templates are created in this order. In each plan the cards of the last column carry no
 * number of days, as finished work has no date to meet.
 */
const library: Plan[] = [
  {
    title: 'Project plan',
    icon: 'bi-kanban',
    color: deep.teal,
    tags: ['Featured', 'Project management'],
    description:
      'Take any project from kick-off to hand-over, with nothing forgotten.\n\n- Collect every task under **To do**, and give each an owner and a date\n- Keep **Doing** short: finish before you begin\n- Open the calendar to see which week is too full',
    labelled: 'Priority',
    columns: {
      'To do': [
        ['Agree on the budget', 'High', 6],
        ['List the risks', 'Normal', 9],
        ['Plan the hand-over', 'Low', 30],
      ],
      Doing: [
        ['Write down the goals', 'High', 2],
        ['Find out who decides', 'Normal', 3],
      ],
      Review: [['First draft of the schedule', 'Normal', 4]],
      Done: [['Kick-off meeting', 'High']],
    },
  },
  {
    title: 'Product roadmap',
    icon: 'bi-signpost-split',
    color: deep.violet,
    tags: ['Featured', 'Product'],
    description:
      'Show what comes now, next and later.\n\nPromise an order instead of dates. Every card is a problem worth solving; split it into tasks once it reaches **Now**.',
    labelled: 'Theme',
    columns: {
      Later: [
        ['Work without a connection', 'Quality'],
        ['Prices for schools', 'Growth'],
        ['An open API', 'Platform'],
      ],
      Next: [
        ['Invite a colleague in one step', 'Growth'],
        ['Export to spreadsheets', 'Platform'],
      ],
      Now: [
        ['Faster search', 'Quality', 14],
        ['A friendlier first day', 'Growth', 21],
      ],
      Shipped: [['Dark mode', 'Quality']],
    },
  },
  {
    title: 'Bug tracker',
    icon: 'bi-bug',
    color: deep.red,
    tags: ['Product'],
    description:
      'Collect bugs in one place and fix the worst first.\n\nA good report says what you did, what you expected and what happened. Whoever can repeat it moves it to **Confirmed**.',
    labelled: 'Severity',
    columns: {
      Reported: [
        ['Receipt shows the wrong currency', 'Major'],
        ['Typo on the welcome page', 'Minor'],
      ],
      Confirmed: [
        ['Reset link expires too early', 'Major', 5],
        ['Photos are upside down', 'Minor', 12],
      ],
      Fixing: [['Checkout fails for guests', 'Blocker', 1]],
      Fixed: [['Search ignores accents', 'Minor']],
    },
  },
  {
    title: 'Content calendar',
    icon: 'bi-calendar3',
    color: deep.amber,
    tags: ['Featured', 'Marketing'],
    description:
      'Plan posts and newsletters from idea to publication.\n\nThe due date is the day of publication, so the calendar is your schedule. Drag a card there to move its day.',
    labelled: 'Channel',
    columns: {
      Ideas: [
        ['A day in our workshop', 'Social'],
        ['Five questions customers ask', 'Blog'],
        ['The year in numbers', 'Newsletter'],
      ],
      Writing: [
        ['Customer story: the corner bakery', 'Blog', 8],
        ['Tips for beginners', 'Newsletter', 11],
      ],
      Scheduled: [['What is new this month', 'Newsletter', 3]],
      Published: [['Meet the team', 'Social']],
    },
  },
  {
    title: 'Sales pipeline',
    icon: 'bi-graph-up-arrow',
    color: deep.green,
    tags: ['Featured', 'Sales'],
    description:
      'Follow every deal from first contact to signature.\n\nOne card for each customer. Note calls as comments, and set the due date to the day on which you will get back to them.',
    labelled: 'Source',
    columns: {
      Leads: [
        ['Hotel Seeblick', 'Website', 2],
        ['Marlow & Daughters', 'Trade fair', 4],
        ['City library', 'Referral', 7],
      ],
      'In talks': [
        ['Northgate Dental', 'Referral', 1],
        ['Fernhill School', 'Website', 5],
      ],
      'Offer sent': [['Copper Kettle Cafés', 'Trade fair', 3]],
      Won: [['Studio Amsel', 'Referral']],
    },
  },
  {
    title: 'Hiring',
    icon: 'bi-people',
    color: deep.blue,
    tags: ['Featured', 'Human resources'],
    description:
      'Keep track of candidates, and let nobody wait.\n\nOne card for each candidate. Write your impression in a comment *before* you read those of the others.',
    labelled: 'Role',
    columns: {
      Applied: [
        ['Amara Nwosu', 'Engineer', 2],
        ['Piet de Wit', 'Support', 2],
        ['Yuki Mori', 'Designer', 3],
      ],
      Interview: [
        ['Tomás Rocha', 'Engineer', 5],
        ['Hanna Berg', 'Designer', 6],
      ],
      Offer: [['Leila Karimi', 'Support', 7]],
      Hired: [['Sam Whitfield', 'Engineer']],
    },
  },
  {
    title: 'Moving house',
    icon: 'bi-house-heart',
    color: deep.slate,
    tags: [],
    description: 'Everything to remember between two front doors.',
    labelled: 'Kind',
    columns: {
      'A month before': [
        ['Give notice', 'Paperwork', 2],
        ['Book the van', 'Transport', 5],
        ['Clear out the cellar', 'Packing', 10],
      ],
      'That week': [
        ['Label the boxes by room', 'Packing', 27],
        ['Read the meters', 'Paperwork', 30],
      ],
      Afterwards: [['Register the new address', 'Paperwork', 37]],
      Done: [['Sign the lease', 'Paperwork']],
    },
  },
]

/**
 * Kept out of the library list, so it never gets the library flag or a cover. Its empty 'Done'
 * still becomes a column, because columns are made from the keys and not from the cards.
 */
const weeklyReview: Plan = {
  title: 'Weekly review',
  icon: 'bi-check2-square',
  color: deep.slate,
  tags: [],
  description: 'Half an hour on Friday afternoon.',
  labelled: 'Area',
  columns: {
    'Look back': [
      ['Empty the inbox', 'Desk'],
      ['Thank somebody', 'People'],
    ],
    'Look ahead': [['Choose three things for next week', 'Desk']],
    Done: [],
  },
}

/**
 * Enough for the three columns before the last, which is coloured green on its own. A plan with
 * five columns would leave the fourth without a colour.
 */
const columnColors = [deep.slate, deep.blue, deep.amber]
/**
 * Given out in the order in which labels first appear, and enough for three. In 'Project plan',
 * High is red, Normal blue and Low amber.
 */
const labelColors = [pale.red, pale.blue, pale.amber]

function addTemplate(author: StoredUser, plan: Plan): StoredProject {
  const { title, color, labelled, icon } = plan
  const project = createProject(author, {
    title,
    color,
    owner: { type: 'user', id: author.id },
    is_template: true,
    template_description: plan.description,
    template_tags: plan.tags,
  })
  // The icon is kept in a table of its own, tied to the project by id.
  db.templateIcons.insert({ project_id: project.id, icon })

  // The order of the keys is the order of the columns. JavaScript moves keys that look like whole
  // numbers to the front, so a column called '2024' would not stay where it was written.
  const planned = Object.entries(plan.columns)
  // The last column alone gets the completed state. With the three columns of 'Weekly review' the
  // colours are slate, blue and then green.
  const columns = addContext(
    project,
    { name: 'Stage' },
    planned.map(([title], index) =>
      index < planned.length - 1
        ? { title, color: columnColors[index] }
        : { title, color: deep.green, card_state: 'completed' },
    ),
  )
  // A card without a label yields an empty array, which flatMap drops, so no blank choice arises.
  // The set keeps each label once, in order of first use.
  const names = new Set(planned.flatMap(([, cards]) => cards.flatMap(([, label]) => label ?? [])))
  // The new field is passed straight on to addChoices, and the groups that come back are what the
  // cards are sorted into.
  const labels = addChoices(
    project,
    addField(project, 'group_type_multiple_choice', labelled),
    [...names].map((title, index) => ({ title, color: labelColors[index] })),
  )
  addField(project, 'members', 'Owner')
  // The name must match the key under which the cards below give their date.
  addField(project, 'date', 'Due date')

  // The index ties each list of cards to its column, since columns was built from the same entries
  // in the same order.
  planned.forEach(([, cards], index) => {
    // A label picks the one choice with the same title; without a label the filter finds none and
    // the card is only in its column. A due date of 0 counts as none, because the number is tested
    // for truth. 'Book the van' gets the Transport choice and a date five days ahead.
    for (const [title, label, dueInDays] of cards) {
      tell(topCardOf(project), {
        title,
        groups: [columns[index], ...labels.filter((group) => group.title === label)],
        values: dueInDays ? { 'Due date': day(dueInDays) } : {},
      })
    }
  })

  // All columns belong to one context, so the first is enough to find its id.
  const group_by = { type: 'group_type', id: columns[0].type_id! } as const
  // Shared by the board and the list, which thereby show the same columns; the calendar goes
  // without grouping.
  const grouped = { group_by, mode_options: { showUngroupedCards: true } }
  addView(author, project, { name: 'Board', mode: 'kanban', ...grouped })
  addView(author, project, { name: 'List', mode: 'list', ...grouped })
  addView(author, project, { name: 'Calendar', mode: 'calendar' })
  return project
}

/** The published templates, which belong to the service itself, and a private one. */
export function addTemplates({ people }: Sample): void {
  // Owns the library templates, and is created here because it is not one of the sample's people.
  const publisher = createUser({
    username: 'templates',
    display_name: 'Morvane',
    email: 'templates@example.com',
    password: null,
  })
  for (const plan of library) {
    const template = addTemplate(publisher, plan)
    template.include_in_template_library = true
    template.image_cover_url = coverUrl(plan.title)
    // The path is built from the slug, so it can be set only after the project has been created.
    template.template_preview_media_url = `/static/templates/${template.slug}.webp`
  }
  // Ada is the author, and the flags set in the loop are not applied here.
  addTemplate(people.ada, weeklyReview)
  recount()
}
