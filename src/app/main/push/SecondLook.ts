import { appEvents } from '@/app/common/appEvents'
import { tryLater } from '@/app/common/records/tryLater'
import { services } from '@/app/registry'
import type { Id, Project } from '@/services/records'
import { isPassing, offMany, session, type LoadFailure, type Off } from '@/store'
import { askAgain } from './askAgain'
import { Suspects } from './Suspects'

const QUIET = 1000
/** News of what happened before a write of this device may come so much later than its answer. */
const LATE = 5000

/**
 * News and answers travel on different ways and can cross: an answer may count a card already whose own news comes
 * later, or be older than news that came first. Nothing in them tells which is newer. So when all is quiet again, this
 * asks the server for whatever was touched while they crossed, and for whatever doesn't add up.
 */
export class SecondLook {
  private readonly suspects: Suspects
  private readonly stopFollowing: Off
  private timer?: ReturnType<typeof setTimeout>
  private stopTrying = () => {}
  /** Rises with all that happens, so that a look can tell when it has been overtaken. */
  private happenings = 0
  private news = 0
  private hasAsked = false
  private isCrossed = false

  constructor(private readonly project: Project) {
    const { boardContext, cardGroupStore, cardStore, tarselServiceFactory } = services
    const suspects = (this.suspects = new Suspects(project))
    this.stopFollowing = offMany([
      tarselServiceFactory.traffic.on('reading', () => (this.hasAsked ||= this.news > 0)),
      tarselServiceFactory.traffic.on('writing', () => this.hearWrite()),
      // Lists that came while a write waited may have counted it, or brought its cards uncounted.
      appEvents.on('offlineSyncEnd', () => {
        this.suspect()
        this.soon()
      }),
      // After a gap all groups are suspect: others may have made, changed or removed any.
      appEvents.on('boardCatchesUp', () => {
        const homes: Id[] = [boardContext.getBoard().id, project.top_level_card_id]
        const isHere = (id?: Id | null) => id == null || homes.includes(id)
        for (const group of cardGroupStore.query({ parent_id: isHere })) suspects.groups.add(group)
        this.suspect()
        this.soon()
      }),
      cardStore.on('unlocked', ({ id, _temp }) => _temp || suspects.cards.add(id)),
      cardGroupStore.on(['inserted', 'updated', 'removed'], (group) => suspects.groups.add(group)),
    ])
  }

  /** Call it for every event of the room, before anything is made of it. */
  hearNews(): void {
    this.isCrossed ||= this.hasAsked || isBusy()
    this.news++
    this.soon()
  }

  /** The cards that an event speaks of, whether they are here or not. */
  note(ids: readonly Id[]): void {
    for (const id of ids) this.suspects.cards.add(id)
  }

  /** A batch is told of when it has ended: news of what was done after it may have come before. */
  noteBatch(ids: readonly Id[]): void {
    if (this.news > 1) this.suspect()
    this.note(ids)
  }

  /** For news that cannot be followed here. */
  suspect(): void {
    this.isCrossed = true
  }

  end(): void {
    // What it would have asked about, the next board asks for with all other cards.
    if (this.news || this.isCrossed) services.boardContext.preventSavingPreviousProject()
    this.stopFollowing()
    this.stopTrying()
    clearTimeout(this.timer)
    this.happenings++
  }

  private hearWrite(): void {
    this.isCrossed ||= this.news > 0 || isBusy()
    this.hasAsked = true
    this.soon()
  }

  private soon(): void {
    this.happenings++
    clearTimeout(this.timer)
    const look = session.guard(() => (isBusy() ? this.soon() : void this.look().catch(this.lookLater)))
    this.timer = setTimeout(look, this.news || this.isCrossed ? QUIET : LATE)
  }

  private readonly lookLater = (failure: LoadFailure) => {
    // A mistake of the application's own has no status.
    if (!('status' in failure)) throw failure as Error
    if (isPassing(failure)) this.stopTrying = tryLater(() => this.soon())
  }

  /** After a failure, or when more has happened meanwhile, the suspects stay for the next look. */
  private async look(): Promise<void> {
    const { suspects, happenings } = this
    if (this.news || this.isCrossed) {
      for await (const questions of suspects.questions(this.isCrossed)) {
        const store = await askAgain(this.project, questions)
        if (happenings !== this.happenings) return
        store()
      }
    }
    if (happenings !== this.happenings) return
    suspects.clear()
    this.news = 0
    this.hasAsked = this.isCrossed = false
  }
}

function isBusy(): boolean {
  const { reads, writes } = services.tarselServiceFactory.traffic
  return reads + writes > 0
}
