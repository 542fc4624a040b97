/*
 * Describes the importers on offer and holds the lists that the remote one can import. The flags
 * are not mere labels: the import routes read them to decide where a table comes from, whether
 * access is needed, whether a mapping is required and whether existing cards may be updated.
 */
import { coverUrl } from '../files/files.ts'

/**
 * The settings of a plain file import. Each importer spreads them first and then overrides what
 * differs, so the spread has to stay at the top of its entry.
 */
const plain = {
  import_from: 'file',
  needs_authorization: false,
  require_mapping: true,
  support_updates: false,
  new_projects_only: false,
  options: [] as object[],
  mapping_word: 'fields',
}

export const importers = [
  {
    ...plain,
    name: 'spreadsheet',
    title: 'Spreadsheet',
    logo: coverUrl('Spreadsheet'),
    support_updates: true,
    mapping_word: 'columns',
    options: [{ name: 'separator', title: 'Separator between the values of one cell', default: ',' }],
  },
  {
    ...plain,
    name: 'jotlist',
    title: 'Jotlist',
    description: 'The lists of your account',
    logo: coverUrl('Jotlist'),
    import_from: 'remote',
    needs_authorization: true,
  },
  {
    ...plain,
    name: 'json',
    title: 'Morvane export',
    description: 'The titles, states and nesting of cards that were exported as JSON',
    logo: coverUrl('Morvane export'),
    require_mapping: false,
    new_projects_only: true,
    options: [{ name: 'skip_archived', title: 'Leave out archived cards', widget: 'bool' }],
  },
]

/** What the remote importer finds: there is no outside service to ask. */
export const remoteLists = [
  {
    id: 'fair',
    title: 'Trade fair',
    rows: [
      ['Task', 'List', 'Due', 'Steps'],
      ['Book the stand', 'Done', '2027-01-15', ''],
      ['Print the flyers', 'Doing', '2027-02-10', 'Write the text\nChoose the paper'],
      ['Ship the lamps', 'To do', '2027-03-01', 'Pack\nCall the carrier'],
    ],
  },
  {
    id: 'office',
    title: 'Office move',
    rows: [
      ['Task', 'List', 'Cost'],
      ['Hire a van', 'To do', '180'],
      ['Order desks', 'Doing', 'to be asked'],
    ],
  },
]
