/*
 * Runs the factory against a real HTTP server on the loopback address, so that the tests judge
 * what arrives over the wire and what the caller gets back. A test may set `answer`, then sends
 * through an action; the server records the request in `received` before it calls `answer`, and
 * the assertions read the record afterwards. Only the latest request is kept, so a test must wait
 * for its own before looking. The server lasts for the whole run, while the factory and the
 * default answer are renewed before each test. Uploads pass through a replaced `XMLHttpRequest`.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  onTestFinished,
  test,
  vi,
} from 'vitest'
import { session } from '@/store/session'
import { ApiFailure, type ApiRequest } from './apiTypes'
import { renewReads } from './lostReads'
import { resources } from './resources'
import { ServiceFactory } from './serviceFactory'
import { Uploading } from './testUpload'

interface Received {
  method: string
  url: string
  headers: IncomingMessage['headers']
  body: string
}

let server: Server
let url: string
let received: Received
/**
 * May also leave the response open, which is how the tests get a request that is never answered.
 */
let answer: (response: ServerResponse) => void

/**
 * Returns the answering function rather than answering at once, so `json(403, …)` can stand in a
 * table of cases.
 */
const json = (status: number, data: unknown) => (response: ServerResponse) =>
  response.writeHead(status, { 'Content-Type': 'application/json', 'X-Page': '2' }).end(JSON.stringify(data))

beforeAll(async () => {
  server = createServer((request, response) => {
    let body = ''
    request.on('data', (part) => (body += part))
    // Recorded before `answer` runs and in the same turn, so an answer can depend on the request
    // it belongs to even when several are under way.
    request.on('end', () => {
      received = { method: request.method!, url: request.url!, headers: request.headers, body }
      answer(response)
    })
  })
  // Port 0 lets the system choose a free port, so the address can be built only once the server
  // listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => server.close())

let factory: ServiceFactory
beforeEach(() => {
  // Headers, handlers and options are set on the factory; a new one keeps those of one test out of
  // the next.
  factory = new ServiceFactory()
  factory.setBaseUrl(url)
  answer = json(200, { id: 5 })
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Functions, not constants: the factory is replaced before each test, and a service made earlier
 * would belong to the old one.
 */
const cards = () => factory.make('cards', resources.cards)
const user = () => factory.make('user', resources.user)
const projects = () => factory.make('projects', resources.projects)

describe('values reach their place, and only that', () => {
  // Taken from the machine, so the expected URLs hold in whatever time zone the tests run.
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone
  test.each<[string, () => Promise<unknown>, Partial<Received>]>([
    [
      'by position',
      () => cards().set_attribute(3, ['a'], 5).post(),
      { url: '/cards/5/attributes/3', body: '{"value":["a"]}' },
    ],
    [
      'by name, though undeclared',
      () => cards().get_attribute_value.prepare({ card_id: 5, attr_id: 3 }).get(),
      { url: '/cards/5/attributes/3/value', body: '' },
    ],
    [
      'in the query: lists as JSON, nothing for no value',
      () =>
        projects()
          .list_cards.prepare({
            project_id: 1,
            card_ids: [1, 2],
            filter: 'a&b=c',
            with_archived: false,
            sort: null,
          })
          .get(),
      {
        url: `/projects/1/cards?with_archived=false&filter=a%26b%3Dc&card_ids=${encodeURIComponent('[1,2]')}&timezone=${encodeURIComponent(zone)}`,
      },
    ],
    [
      'with the time zone also where the server holds the query',
      () => factory.make('shares', resources.share_objects).list_cards('t').get(),
      { url: `/share/t/cards?timezone=${encodeURIComponent(zone)}` },
    ],
    [
      'secrets in the body of a DELETE',
      () => user().delete('secret').delete(),
      { url: '/me', body: '{"password":"secret"}' },
    ],
    [
      'null clears',
      () => cards().update.prepare({ card_id: 5, image_cover_url: null }).put(),
      { body: '{"image_cover_url":null}' },
    ],
    [
      'escaped in the path',
      () => projects().get_board('a/../b?c').get(),
      { url: '/projects/a%2F..%2Fb%3Fc/board' },
    ],
  ])('%s', async (_, send, expected) => {
    await send()
    const { url, body } = received
    // A case is checked only on the parts it names: "null clears" gives no `url`, so its address
    // is not compared.
    expect({ url: url.replace('/api/1.0', ''), body }).toMatchObject(expected)
    expect(received.headers['content-type']).toBe(body ? 'application/json' : undefined)
  })

  test('queries as the server understands them, but for those to be saved', async () => {
    factory.registerQueryWriter((query) => query.replace('today()', '"2024-03-07"'))
    await projects().list_cards.prepare({ project_id: 1, filter: 'due=today()' }).get()
    expect(received.url).toContain('filter=due%3D%222024-03-07%22')
    const options = { query: 'query(due=today(), count())', viz: null }
    await factory
      .make('reporting', resources.reporting)
      .get_chart_data.prepare({ name: 'query', options })
      .post()
    // The query sits inside `options`, so its quotes are escaped in the JSON body;
    // `JSON.stringify` gives the same escaping to the expected text.
    expect(received.body).toContain(JSON.stringify('query(due="2024-03-07", count())'))
    await factory.make('views', resources.views).create_view.prepare({ filter: 'due=today()' }).post()
    expect(received.body).toBe('{"filter":"due=today()"}')
  })

  // Escaping does not help here, as dots stay as they are: `/projects/../board` would be resolved
  // to `/board`. The 404 comes from the client, since the server's answer would throw.
  test('a path value that would lead elsewhere is never sent', async () => {
    answer = () => expect.unreachable()
    await expect(projects().get_board('..').get()).rejects.toMatchObject({ status: 404 })
  })
})

test('files travel in a form, whose lists repeat their field, and tell their progress', async () => {
  vi.stubGlobal('XMLHttpRequest', Uploading)
  const onProgress = vi.fn()
  // `subject` is null and leaves no field in the form, whereas a null in a JSON body is sent.
  const values = {
    project_id: 1,
    name: 'News',
    subject: null,
    attachments: [new File(['one'], 'a.txt'), new File(['two'], 'b.txt')],
    cc: ['ann', 'bob'],
    body: { text: 'x' },
  }
  const { data } = await factory
    .make('emailing_templates', resources.emailing_templates)
    .create_email_template.prepare(values)
    .post(null, null, { onProgress })

  // A `Response` parses the form again; it needs the received content type, which holds the
  // boundary between the parts.
  const form = await new Response(received.body, {
    headers: { 'Content-Type': received.headers['content-type']! },
  }).formData()
  const texts = [...form].map(([name, value]) => [name, value instanceof File ? value.name : value])
  expect(texts.sort()).toEqual([
    ['attachments', 'a.txt'],
    ['attachments', 'b.txt'],
    ['body', '{"text":"x"}'],
    ['cc', 'ann'],
    ['cc', 'bob'],
    ['name', 'News'],
  ])
  expect(onProgress).toHaveBeenCalledExactlyOnceWith(66)
  expect(data).toEqual({ id: 5 })
})

// The second case fires no event at all, so only the short `patience` given below can end it.
test.each([
  ['loses its connection', (upload: Uploading) => upload.onerror?.()],
  ['moves no more', () => {}],
])('an upload that %s fails once', async (_, happen) => {
  class Broken extends Uploading {
    override send() {
      happen(this)
      return Promise.resolve()
    }
  }
  vi.stubGlobal('XMLHttpRequest', Broken)
  const failure = vi.fn()
  const file = new File(['one'], 'a.txt')
  // With a failure callback the promise resolves instead of rejecting, so the plain `await`
  // passes.
  await factory.request(`${url}/files`, { file }).post(null, failure, { patience: 50 })
  expect(failure).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status: 0 }))
})

test('what the server has lost is read anew, and never written twice', async () => {
  // Only the date is faked: real timers must go on, or the waiting and the `patience` of the write
  // would stand still.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const asked: string[] = []
  // Notes the request and leaves it open, so both the read and the write are still pending when
  // the clock jumps.
  answer = () => asked.push(received.method)
  const reading = cards().get_card(5).get()
  const writing = cards()
    .archive(5)
    .post(null, () => {}, { patience: 500 })
  await vi.waitFor(() => expect(asked).toHaveLength(2))

  answer = (response) => {
    asked.push(received.method)
    json(200, { id: 5 })(response)
  }
  vi.setSystemTime(Date.now() + 5000)
  renewReads()
  expect((await reading).data).toEqual({ id: 5 })
  // The write gets no answer and ends when its patience runs out. Checking after that shows that
  // it was sent once in all that time.
  await writing
  expect(asked.sort()).toEqual(['GET', 'GET', 'POST'])
})

test('common headers go to the server alone', async () => {
  factory.setDefaultHeader('Authorization', 'Bearer token')
  await cards().get_card(5).get()
  expect(received.headers.authorization).toBe('Bearer token')

  // The base now names another host, while the request still goes to the test server, which can
  // thus show what a foreign host would receive.
  factory.setBaseUrl(url.replace('127.0.0.1', '127.0.0.1.example'))
  await factory.request(`${url}/files`).post()
  expect(received.headers.authorization).toBeUndefined()
})

describe('every request has one outcome', () => {
  const callbacks = () => ({ success: vi.fn(), failure: vi.fn(), global: vi.fn() })

  // Status 0 stands for no usable answer. The sign-in page arrives as a 200, yet counts as 0
  // because it is not JSON; the 502 keeps its status and gets empty data.
  test.each<[string, (response: ServerResponse) => void, ApiFailure['status'], string | undefined]>([
    ['refused', json(403, { error: 'No access' }), 403, 'No access'],
    ['a proxy speaks', (response) => response.writeHead(502).end('<html>'), 502, undefined],
    ['a sign-in page of the network', (response) => response.end('<html>'), 0, undefined],
    ['connection lost', (response) => response.destroy(), 0, undefined],
    ['no answer in time', () => {}, 0, undefined],
  ])('%s', async (name, answering, status, error) => {
    answer = answering
    const options = name === 'no answer in time' ? { patience: 100 } : {}
    const { success, failure, global } = callbacks()
    factory.registerGlobalErrorHandler(global)
    const send = (request: Pick<ApiRequest, 'get'>, onFailure?: (failure: ApiFailure) => void) =>
      request.get(null, onFailure, options)

    // A caller with its own failure callback gets `undefined`, and the global handler stays
    // silent. Without one, below, the promise rejects and the global handler is told.
    expect(await send(cards().get_card(5), failure)).toBeUndefined()
    expect(failure).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ status, data: error ? { error } : {} }),
    )
    expect(global).not.toHaveBeenCalled()

    await expect(send(cards().get_card(5))).rejects.toMatchObject({ status })
    expect(global).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ status }))

    // Nobody waits for this one: an unhandled rejection would fail the run.
    cards().get_card(5).get(success, null, options)
    // The count includes the rejected call above, so 2 means that this request added one.
    await vi.waitFor(() => expect(global).toHaveBeenCalledTimes(2))
    expect(success).not.toHaveBeenCalled()
  })

  test('success, with the headers', async () => {
    const { failure } = callbacks()
    const [data, page] = await new Promise<unknown[]>((resolve) =>
      cards()
        .get_card(5)
        .get((card, { headers }) => resolve([card, headers('x-page')]), failure),
    )
    expect([data, page]).toEqual([{ id: 5 }, '2'])
    expect(failure).not.toHaveBeenCalled()
  })

  test('an answer after the sign-out reaches nobody, and still ends the loading bar', async () => {
    const { success, failure, global } = callbacks()
    const loaded = vi.fn()
    factory.registerGlobalErrorHandler(global)
    factory.registerLoadingBar(() => loaded)
    for (const status of [200, 500]) {
      // The session ends before the response is written, so the answer surely comes after the
      // sign-out.
      answer = (response) => void session.end().then(() => json(status, {})(response))
      // The 500 is sent without a failure callback, as that is the case in which the global
      // handler would otherwise be called.
      cards()
        .get_card(5)
        .get(success, status === 500 ? null : failure)
      // The end of the loading bar is the one sign that the request is over; the mock is cleared
      // so that the second round waits for its own.
      await vi.waitFor(() => expect(loaded).toHaveBeenCalled())
      loaded.mockClear()
    }
    // One more turn of the event loop gives a late callback the chance to show itself before the
    // check that none came.
    await new Promise((later) => setTimeout(later))
    expect([success, failure, global].flatMap(({ mock }) => mock.calls)).toEqual([])
  })
})

test('the loading bar shows for requests that ask for it', async () => {
  const show = vi.fn(() => () => {})
  factory.registerLoadingBar(show)
  factory.setDefaultHttpOptions({ ignoreLoadingBar: true })
  await cards().get_card(5).get()
  expect(show).not.toHaveBeenCalled()
  await cards().get_card(5).get(null, null, { ignoreLoadingBar: false })
  expect(show).toHaveBeenCalledOnce()
})

test('refuses a value that the action does not declare', () => {
  // Kept in a constant because TypeScript checks for surplus properties only in literals passed
  // directly; the error tested here is thrown at run time, before anything is sent.
  const values = { card_id: 5, titel: 'Typo' }
  expect(() => cards().update.prepare(values)).toThrow('takes no "titel"')
})

test('a 401 is told, unless it answers an earlier token or comes from another host', async () => {
  const unauthorized = vi.fn()
  factory.registerUnauthorizedHandler(unauthorized)
  answer = json(401, {})
  const refused = (request: Pick<ApiRequest, 'get'>) => request.get(null, () => {})

  factory.setDefaultHeader('Authorization', 'Bearer old')
  // Sent with the old token and not awaited yet, so the new one is in place before the 401
  // arrives.
  const late = refused(user().get_info())
  factory.setDefaultHeader('Authorization', 'Bearer new')
  await late
  await refused(factory.request(url.replace('127.0.0.1', 'localhost')))
  expect(unauthorized).not.toHaveBeenCalled()

  await refused(user().get_info())
  expect(unauthorized).toHaveBeenCalled()
})

test('a token that has run out is dropped, and what guests may read is read as one', async () => {
  // Refuses whoever sends a token and serves whoever sends none, so a 200 proves that the header
  // was dropped.
  answer = (response) => json(received.headers.authorization ? 401 : 200, { id: 5 })(response)
  factory.setDefaultHeader('Authorization', 'Bearer old')
  // `undefined` means that the write failed: had it been repeated as a guest, the server would
  // have answered 200.
  await expect(
    cards()
      .update.prepare({ card_id: 5, title: 'Oil' })
      .put(null, () => {}),
  ).resolves.toBeUndefined()

  // Set again because the refused write has dropped it. Both reads then start with the old token,
  // and each must recover from its own 401.
  factory.setDefaultHeader('Authorization', 'Bearer old')
  const answers = await Promise.all([cards().get_card(5).get(), cards().get_card(6).get()])
  expect(answers.map(({ data }) => data)).toEqual([{ id: 5 }, { id: 5 }])
})
