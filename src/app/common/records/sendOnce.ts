import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { session } from '@/store/session'
import { readLocal, removeLocal, writeLocal } from '../browser/localValue'
import { holds, mayBeDone, quietly } from './write'

declare module '@/app/main/session/otherTabs' {
  interface TabNews {
    /** A request has made it: its kind and id. */
    claimed: [record: string]
  }
}

export interface Creation<Made> {
  /** Says what is made, and where: with the same text, or the same form, it is another try. */
  of: string | object
  /** What the user calls it. With another name it is another try only while its form is open: see `savingFrom`. */
  name?: string | null
  /** The records that it could be taken for. Without them there is to be one only, so even the first try looks. */
  known?: Iterable<{ id: Id }>
  /**
   * What this try has made, if it arrived. It has all that was sent: what only has its name may be a colleague's. The
   * records known before the first try, at `since`, aren't new.
   */
  find: (isNew: (record: { id: Id }) => boolean, since: number) => Promise<Made | undefined>
  /** Where nothing tells whether it is that: asks the user whether to send it again, and rejects if not. */
  confirm?: (found: Made) => Promise<unknown>
  /** Saves the form over what an earlier try has made: it may have been filled in further since. */
  update?: (made: Made) => Send | Promise<Send>
  /** That takes several requests: what is half changed is gone on with, as long as the form is open. */
  inSteps?: boolean
  /** Where the answer has another id than the record that is looked for. */
  idOf?: (made: Made) => Id
}

/**
 * The `find` of most kinds: the new record of a list that has these values. `settingsOf` puts a record into the words of
 * the request.
 */
export const foundIn =
  <Made extends { id: Id }>(
    list: Send,
    values: object,
    settingsOf: (record: Made) => object = (record) => record,
  ): Creation<Made>['find'] =>
  async (isNew) =>
    (await quietly<Made[]>(list)).find((record) => isNew(record) && holds(settingsOf(record), values))

const isOfKind = (of: string | object, kind?: string) =>
  kind !== undefined && typeof of === 'string' && of.startsWith(`${kind} `)

/** A try that may have made something. */
interface Doubt extends Pick<Creation<unknown>, 'of' | 'name'> {
  form?: object
  /** The ids known before the first try, and its time. */
  known: Set<Id>
  since: number
  find?: Creation<unknown>['find']
  /** What the user wants to be changed in steps. Neither its old nor its new values may find it any more. */
  chosen?: unknown
}

const inDoubt = new Set<Doubt>()
/** What requests of this tab and of the others have made, by kind and id: no other request has made it. */
const claimed = new Set<string>()
session.onEnd(() => {
  inDoubt.clear()
  claimed.clear()
})

export const claims = {
  has: (kind: string, id: Id): boolean => claimed.has(`${kind} ${id}`),
  add(kind: string, id: Id): void {
    claimed.add(`${kind} ${id}`)
    services.otherTabs.tell('claimed', `${kind} ${id}`)
  },
  followOtherTabs: () => services.otherTabs.on('claimed', (record) => void claimed.add(record)),
}

/** For a form that comes back after a reload: the next try looks first for what was made since the `first` one. */
export const mayHaveBeenSent = (form: object, first: { known: Id[]; since: number }): void =>
  void inDoubt.add({ of: form, known: new Set(first.known), since: first.since })

let openForm: object | undefined

/** Runs what saves a form. Until that has closed, what it creates is another try even with another name. */
export function savingFrom<Result>(form: object, save: () => Result): Result {
  openForm = form
  try {
    return save()
  } finally {
    openForm = undefined
  }
}

/** A request as `write` and uploads take it, from one that answers a promise. */
export const asSend = <Answer>(attempt: (options?: HttpOptions) => Promise<Answer>): Send =>
  ((done?: ((data: Answer) => void) | null, failed?: OnFailure, options?: HttpOptions) =>
    attempt(options).then((data) => {
      done?.(data)
      return { data }
    }, failed)) as Send

/**
 * Sends what creates something, for `write`. When no clear answer comes, it looks for the record. If that isn't there
 * either, the user hears that it may have been saved, and the next try looks again before it sends anything.
 */
export function sendOnce<Made>(send: Send, creation: Creation<Made>): Send {
  const { of, name, known: held, find, confirm, update, inSteps } = creation
  const { idOf = (made) => (made as { id?: Id } | null)?.id } = creation
  const form = openForm
  // The first word says what is made. What there is to be one of is taken, whoever has made it.
  const kind = held && typeof of === 'string' ? of.split(' ', 1)[0] : undefined
  const isAgain = (doubt: Doubt) => {
    const isSameForm = !!form && doubt.form === form
    return doubt.of === of ? doubt.name === name || isSameForm : isSameForm && isOfKind(doubt.of, kind)
  }
  return asSend(async (options) => {
    const tries = [...inDoubt].filter(isAgain)
    const { known, since } = tries.at(0) ?? {
      known: new Set(Array.from(held ?? [], ({ id }) => id)),
      since: Date.now(),
    }
    const isNew = ({ id }: { id: Id }) => !known.has(id) && !(kind && claims.has(kind, id))
    const look = (by: typeof find) => by(isNew, since)
    const end = (made: Made) => {
      for (const doubt of tries) inDoubt.delete(doubt)
      const id = idOf(made)
      if (kind && id) claims.add(kind, id)
      return made
    }
    /** What an earlier try has made with other values. What it was made from can't be changed. */
    const findFormer = async () => {
      for (const { find: by, of: former } of [...tries].reverse()) {
        const found = by && (await look(by as typeof find))
        if (found) return { found, canChange: !!update && former === of }
      }
    }
    const choose = (made?: Made) => {
      for (const doubt of tries) doubt.chosen = made
    }
    const isGoingOn = (doubt: Doubt) => inSteps && !!form && doubt.form === form
    let earlier = tries.find(isGoingOn)?.chosen as Made | undefined
    try {
      if (!earlier && (tries.length || !held)) earlier = await look(find)
      const former = earlier ? undefined : await findFormer()
      if (confirm) {
        const found = earlier ?? former?.found
        if (found) await confirm(found)
        earlier = undefined
      } else if (former) {
        const { found, canChange } = former
        const { askToChange } = await import('./askToChange')
        // It may have changed while the question stood.
        if (await askToChange(found, canChange)) choose((earlier = (await findFormer())?.found))
        else known.add(idOf(found)!)
      }
      if (!earlier) return end(await quietly<Made>(send, options))
      return end(update ? await quietly<Made>(await update(earlier), options) : earlier)
    } catch (failure) {
      if ((failure as ApiFailure).status === 404) choose()
      if (!mayBeDone(failure)) throw failure
      const doubt = { of, name, form, known, since, find }
      inDoubt.add(doubt)
      tries.push(doubt)
      // That it is there says nothing about its update.
      const made = earlier || confirm ? undefined : await look(find).catch(() => undefined)
      if (made) return end(made)
      const error = _(
        'The server gave no clear answer, so this may have been saved. When you try again, that is checked first.',
      )
      throw new ApiFailure(0, { error })
    }
  })
}

const doubtKey = (name: string) => `in-doubt:${name}`
/** Which tries of `sendUnlessDone` may have worked, for all that this device knows. */
export const doubts = {
  has: (name: string): boolean => readLocal(doubtKey(name), false),
  begin: (name: string): void => writeLocal(doubtKey(name), true),
  end: (name: string): void => removeLocal(doubtKey(name)),
}

/**
 * Sends what the server takes only once, though it creates no record. `look` answers in its place if it has been done:
 * after a lost answer, and before the next try, also when the page was loaded anew.
 */
export const sendUnlessDone = <Answer>(
  name: string,
  send: Send,
  look: () => Promise<Answer | undefined>,
): Send =>
  asSend(async (options) => {
    const find = () => look().catch(() => undefined)
    const wasInDoubt = doubts.has(name)
    let found = wasInDoubt ? await find() : undefined
    doubts.begin(name)
    try {
      found ??= await quietly<Answer>(send, options)
    } catch (failure) {
      if (mayBeDone(failure)) found = await find()
      else if (!wasInDoubt) doubts.end(name)
      if (found === undefined) throw failure
    }
    doubts.end(name)
    return found
  })

/** Asks once more when the answer got lost. A refusal then counts only where it can't come from the first time. */
const insist = (attempt: () => Promise<unknown>, isRepeatable: boolean): Promise<unknown> =>
  attempt().catch((failure) => {
    if (!mayBeDone(failure)) throw failure
    return attempt().catch((second: ApiFailure) => {
      const isRefusal = !!second.status && !mayBeDone(second)
      throw isRepeatable && isRefusal ? second : failure
    })
  })

/** Sends what leaves things as they are when it is done twice, such as a pin. */
export const sendAgain = (send: Send): Send => asSend((options) => insist(() => quietly(send, options), true))

/**
 * Sends what removes something, for `write`. What is gone already counts as removed: a colleague was quicker, or an
 * earlier answer got lost. Then `answer` takes the place of the server's. Where servers say so in other words than 404,
 * `lookUp` finds out: see `ifGone`.
 */
export function sendRemoval(
  send: Send,
  answer: () => unknown = () => null,
  lookUp?: () => Promise<unknown>,
): Send {
  const remove = (options?: HttpOptions) =>
    quietly(send, options).catch((failure: ApiFailure) => {
      if (failure.status === 404) return answer()
      throw failure
    })
  return asSend((options) =>
    insist(() => remove(options), false).catch(async (failure: ApiFailure) => {
      const found = failure.isUnsent ? undefined : await lookUp?.().catch(() => undefined)
      if (found === undefined) throw failure
      return found
    }),
  )
}
