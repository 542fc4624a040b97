import { reactive } from 'vue'

declare module '@/app/registry' {
  interface Services {
    processingStatus: typeof processingStatus
  }
}

type State = 'loading' | 'processing' | 'saved' | null

/** How far a piece of work has come, for the mark beside its button. */
export class Status {
  constructor(public state: State = null) {}

  get loading(): boolean {
    return this.state === 'loading'
  }

  get processing(): boolean {
    return this.state === 'processing'
  }

  get saved(): boolean {
    return this.state === 'saved'
  }

  set(state: State): void {
    this.state = state
  }
}

export interface TwoPhaseStatus extends Status {
  finalize(): void
}

/** Does its work and calls `done`, or answers a promise. One that fails leaves the status to its caller. */
type Work = (done: () => void) => unknown

function track(first: State, last: State, work?: Work): TwoPhaseStatus {
  const status = reactive(Object.assign(new Status(first), { finalize: () => status.set(last) }))
  const result = work?.(status.finalize)
  if (result instanceof Promise) result.then(status.finalize, () => {})
  return status
}

export const processingStatus = {
  create: (state?: State): Status => reactive(new Status(state)),
  /** From "processing" to "saved". */
  saver: (work?: Work): TwoPhaseStatus => track('processing', 'saved', work),
  /** From "loading" to nothing. */
  loader: (work?: Work): TwoPhaseStatus => track('loading', null, work),
}
