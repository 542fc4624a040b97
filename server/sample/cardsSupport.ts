/*
 * Builds a support desk: columns and fields, two card types, two forms, a type of log for phone
 * calls, and then the cards that use them all. The order matters, since forms refer to groups and
 * fields by id, and cards set their values by field name. One card is told in detail and tied to a
 * form as if it had been sent in; the others come from a short table whose rows decide their
 * column, labels, type and assignee.
 */
import { addContext } from '../cards/rules/groups.ts'
import { addressFieldOf } from '../cards/rules/submissions.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, secretKey } from '../db.ts'
import { createForm } from '../projects/requestForms.ts'
import { addCardType, addChoices, addField, log, tell } from './cardsTools.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'
import { deep, pale } from './palette.ts'

/** Questions and complaints about lamps, answered by Ben and Dieter. */
export function addSupportCards({ people: { ada, ben, dieter }, projects: { support } }: Sample): void {
  const board = topCardOf(support)
  const [arrived, open, waiting, solved] = addContext(support, { name: 'Status', icon: 'inbox' }, [
    { title: 'New', color: deep.blue },
    { title: 'Being solved', color: deep.amber, card_state: 'in_progress' },
    { title: 'Waiting for the customer', color: deep.slate, card_state: 'waiting' },
    { title: 'Solved', color: deep.green, card_state: 'completed' },
  ])
  // A card may carry more than one product. The third group is made as well, but no card below is
  // put in it.
  const [lamps, shop] = addContext(support, { name: 'Product', one_group_per_card: false }, [
    { title: 'Lamps', color: pale.teal },
    { title: 'Web shop', color: pale.violet },
    { title: 'Spare parts', color: pale.orange },
  ])
  addField(support, 'members', 'Assigned to')
  // The empty object stands for the field's options; the privacy mark is the argument after it,
  // which addField puts on the finished field.
  addField(support, 'text', 'Customer', {}, { is_pii: true })
  const email = addField(support, 'email', 'E-mail', {}, { is_pii: true })
  const urgency = addField(support, 'group_type_multiple_choice', 'Urgency')
  // These groups belong to the urgency field and not to a column, so cards receive them through
  // `groups`, which records no move.
  const [today, week] = addChoices(support, urgency, [
    { title: 'Today', color: deep.red },
    { title: 'This week', color: pale.amber },
    { title: 'No hurry', color: pale.slate },
  ])
  // This type has no date of its own.
  const question = addCardType('Question', [support], { indicator: 'question-circle' })
  // Fields added to this type come on top of those of the board. The flicker card sets both kinds,
  // which works only because it is a bug: tell would throw for 'Promised for' on a card without
  // that field.
  const bug = addCardType('Bug', [support], { indicator: 'bug', card_color: '#fff5f4' })
  addField(bug, 'date', 'Promised for')
  const steps = addField(bug, 'content', 'How to see it')
  const photos = addField(bug, 'files', 'Photos')
  const browser = addField(bug, 'text', 'Browser')

  // Needs the groups, the type and the fields from above, as it keeps only their ids. New reports
  // land in the first column. The tracked groups leave out 'Waiting for the customer'.
  const form = createForm(support, {
    name: 'Bug report',
    description: 'Something does not work? Tell us what you saw, and we will answer within a day.',
    public_permission: 2,
    header_color: '#1f6f6b',
    email_required: true,
    editable_after_submit: true,
    allow_request_via_email: true,
    card_model_id: bug.id,
    add_card_to_group_id: arrived.id,
    tracking_group_type_id: arrived.type_id,
    tracking_group_ids: [arrived.id, open.id, solved.id],
    fields: [
      { type: 'title', label: 'What happened?', required: true },
      {
        type: 'attribute',
        label: 'Your address',
        description: 'We write to it about this report, and about nothing else.',
        required: true,
        attribute_id: email.id,
      },
      { type: 'header', label: 'Help us find it' },
      { type: 'text', description: 'The more we know, the **sooner** your lamp is lit again.' },
      { type: 'attribute', label: 'How can we see it too?', attribute_id: steps.id },
      { type: 'attribute', label: 'How soon do you need us?', attribute_id: urgency.id },
      { type: 'attribute', label: 'Photos', attribute_id: photos.id },
      { type: 'browser', attribute_id: browser.id },
    ],
  })
  // Counts from zero in the form's list of fields: 0 is the title, 1 is 'Your address'. A field
  // put in front of the address would shift it and call for another number.
  form.anonymous_email_field_idx = 1
  createForm(support, {
    name: 'Ask us anything',
    public_permission: 1,
    request_page: false,
    card_model_id: question.id,
    add_card_to_group_id: arrived.id,
    fields: [{ type: 'title', label: 'Your question', required: true }],
  })

  // The list of attributes starts empty and is filled after the insert.
  const calls = {
    name: 'Phone call',
    is_project_specific: true,
    used_by: [support.id],
    owner: support.owner,
    attributes: [],
  }
  const call = db.logTypes.insert(calls)
  for (const [type, name] of [
    ['time', 'Length'],
    ['number', 'Satisfied (1 to 5)'],
  ] as const) {
    // The position is the length before the push, so 'Length' gets 0 and 'Satisfied (1 to 5)' gets
    // 1. Each id is drawn by inserting an empty record into fieldIds.
    call.attributes.push({ id: db.fieldIds.insert({}).id, type, name, position: call.attributes.length })
  }

  // Moves take turns among author and followers: Dieter puts the card in the first column 5 days
  // ago, Ada moves it on 2.5 days ago.
  const flicker = tell(board, {
    title: 'My Halo flickers when the fridge starts',
    by: dieter,
    age: 5,
    through: [arrived, open],
    groups: [lamps, today],
    type: bug,
    followers: [ada, ben],
    values: {
      Customer: 'Teresa Blum',
      'E-mail': 'teresa.blum@example.com',
      'Assigned to': [dieter.id],
      'Promised for': { start: null, end: day(1) },
      'How to see it': '1. Put lamp and fridge on one socket\n2. Wait for the fridge',
    },
    comments: [
      [dieter, 4, 'I can see it here too, with the old dimmer only.'],
      [ben, 3.5, 'Then we replace the dimmer. @ada is that covered by the warranty?'],
      [ada, 3.2, 'Yes, without questions.'],
    ],
  })
  // Comes after tell because it stores the id of the card. The card in turn repeats the form,
  // token and address of the request, so both sides have to agree.
  const request = db.requests.insert({
    token: secretKey(),
    form_id: form.id,
    card_id: flicker.id,
    email: 'teresa.blum@example.com',
    closed: false,
  })
  flicker.from_request = { form_id: form.id, token: request.token, email: request.email }
  flicker.sender_email = request.email
  flicker.sender_field_id = addressFieldOf(form)?.attribute?.id
  // The keys have to match the names of the attributes of the call exactly; log leaves out a name
  // it does not find, without an error.
  log(flicker, dieter, 3.8, call, { Length: '0:12', 'Satisfied (1 to 5)': 4 })
  log(flicker, ben, 2, call, { Length: '0:05', 'Satisfied (1 to 5)': 5 })

  // Each list is the whole path to a column, not just its end, because tell records a move and a
  // stay for every step. Solved tickets skip the waiting column.
  const columns = {
    arrived: [arrived],
    open: [arrived, open],
    waiting: [arrived, open, waiting],
    solved: [arrived, open, solved],
  }
  const tickets: [title: string, column: keyof typeof columns, customer: string, age: number][] = [
    ['Can I get a longer cable?', 'arrived', 'Jo Albers', 0.2],
    ['The parcel came without a bulb', 'arrived', 'Marit Solheim', 0.4],
    ['Which bulb fits the Comet lamp?', 'open', 'Pavel Novák', 1],
    ['Invoice with our tax number, please', 'open', 'Café Linde', 1.5],
    ['Discount code is refused', 'open', 'Amira Said', 2],
    ['Arm sinks slowly', 'waiting', 'Luc Martin', 6],
    ['Wrong colour delivered', 'waiting', 'Hannah Krug', 7],
    ['Is the cable made of cotton?', 'solved', 'Sam Doyle', 9],
    ['How do I clean brass?', 'solved', 'Irene Costa', 12],
    ['Delivery to an island', 'solved', 'Ole Petersen', 15],
  ]
  // Even rows belong to Dieter, odd ones to Ben. Words in the title choose the product, a question
  // mark at its end chooses the type, and an age below one day makes the ticket urgent. 'The
  // parcel came without a bulb' (row 1, 0.4 days) thus becomes a bug by Ben about the web shop,
  // for today.
  tickets.forEach(([title, column, customer, age], index) => {
    const card = tell(board, {
      title,
      by: index % 2 ? ben : dieter,
      age,
      through: columns[column],
      groups: [/parcel|invoice|code|deliver/i.test(title) ? shop : lamps, age < 1 ? today : week],
      type: title.endsWith('?') ? question : bug,
      followers: [ada],
      values: {
        Customer: customer,
        ...(column === 'arrived' ? {} : { 'Assigned to': [index % 2 ? ben.id : dieter.id] }),
      },
    })
    // Tickets in the first column have no assignee yet, and so no phone call either.
    if (column === 'arrived') return
    // The call falls after a fifth of the ticket's life. Row 2, one day old, gets a call 0.8 days
    // ago with length 0:16 and mark 3 + 2 = 5. Marks stay between 3 and 5, and row 9 has the
    // longest call, 0:37.
    log(card, index % 2 ? ben : dieter, age * 0.8, call, {
      Length: `0:${10 + index * 3}`,
      'Satisfied (1 to 5)': 3 + (index % 3),
    })
  })
}
