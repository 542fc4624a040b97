import { madeHere } from '@/app/common/records/madeHere'
import { ApiFailure } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { longestWork } from '@/services/transport'
import { isPassing } from '@/store/storeLoader'
import type { WaitingWrite } from './waitingWrites'
import type { WriteKind } from './writeKind'
import type { WriteQueue } from './WriteQueue'

/**
 * Nothing came back, or only the word of a gateway: the server may have made the write or not. After a 401 the
 * write waits for the next sign-in.
 */
export const isUnjudged = (failure: unknown) =>
  failure instanceof ApiFailure && [0, 401, 502, 503, 504].includes(failure.status)

/** Brings writes to the server once, though answers get lost. Answers the records that they have made. */
export class Delivery {
  constructor(
    private readonly writes: WriteQueue,
    private readonly kindOf: (write: WaitingWrite) => WriteKind,
  ) {}

  /** For the first try. */
  async send(write: WaitingWrite): Promise<{ id: Id }[]> {
    this.writes.note(write, { sentAt: Date.now() })
    try {
      return await this.kindOf(write).send(write.data)
    } catch (failure) {
      const { status } = failure as ApiFailure
      // A gateway that lost its patience says nothing about the server.
      if (status !== 504) this.writes.note(write, { sentAt: undefined })
      if (!(status >= 500) || isUnjudged(failure)) throw failure
      // Some servers fail when they have saved.
      const found = await this.find(write)
      if (found) return found
      throw failure
    }
  }

  /** For what has waited. */
  async sendUnlessFound(write: WaitingWrite): Promise<{ id: Id }[]> {
    const found = write.inDoubt ? await this.find(write) : undefined
    if (found) return found
    // The server may still be at work on it.
    if (write.sentAt && Math.abs(Date.now() - write.sentAt) < longestWork) throw new ApiFailure(0)
    return this.send(write)
  }

  /** What an earlier try has made. */
  async find(write: WaitingWrite): Promise<{ id: Id }[] | undefined> {
    const kind = this.kindOf(write)
    const isNew = ({ id }: { id: Id }) => !write.twins.includes(id) && !madeHere.has(kind.makes, id)
    try {
      return await kind.findSent(write, isNew)
    } catch (failure) {
      // As long as nobody can look, it is in doubt.
      throw failure instanceof ApiFailure && isPassing(failure) ? new ApiFailure(0) : failure
    }
  }
}
