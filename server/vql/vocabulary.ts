/**
 * Holds the help texts for the functions of the query language, each built as a sentence, a blank
 * line and a fenced code block with a sample.
 */
const example = (text: string, code: string) => `${text}\n\n\`\`\`\n${code}\n\`\`\``

/**
 * Descriptions only: the names are recognised in readCondition, readOperand and readCall, so a new
 * function needs code there as well as an entry here.
 */
export const functions = [
  { name: 'ago', doc: example('The moment that lies so long in the past.', '{updated at} > ago("2 days")') },
  { name: 'avg', doc: example('The average of a field over the cards.', 'avg({Cost})') },
  { name: 'count', doc: example('The number of cards.', 'count()') },
  { name: 'is_subscribed?', doc: example('Cards that you follow.', 'is_subscribed?()') },
  { name: 'max', doc: example('The greatest value of a field.', 'max({Cost})') },
  { name: 'mentions?', doc: example('Cards on which somebody is mentioned.', 'mentions?(@me)') },
  { name: 'min', doc: example('The least value of a field.', 'min({Cost})') },
  { name: 'now', doc: example('The present date and time.', 'now()') },
  {
    name: 'query',
    doc: example('Computes a formula over the cards that match a filter.', 'query(state!=done, count())'),
  },
  { name: 'sum', doc: example('Adds up a field over the cards.', 'sum({Cost})') },
  { name: 'today', doc: example('The current day.', '{Due date} < today()') },
]
