/** The built-in names that a query can use beside the fields of a workspace. */
export const builtinFields = [
  { name: 'archived', type: 'bool' },
  { name: 'created at', type: 'date' },
  { name: 'created by', type: 'members' },
  { name: 'form', type: 'text' },
  { name: 'parent', type: 'card' },
  { name: 'project', type: 'text' },
  { name: 'shared', type: 'bool' },
  { name: 'state', type: 'choice' },
  { name: 'team', type: 'text' },
  { name: 'title', type: 'text' },
  { name: 'type', type: 'choice' },
  { name: 'updated at', type: 'date' },
]
