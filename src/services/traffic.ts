import { Emitter } from '@/store/emitter'
import { outdateRequests } from '@/store/sharedRequests'

/** The requests that are on their way. Each is told of just before it counts. */
export class Traffic extends Emitter<{ reading: []; writing: [] }> {
  reads = 0
  writes = 0

  /** Answers what to call when the request has ended, well or badly. */
  begin(method: string): () => void {
    if (method === 'GET') {
      this.emit('reading')
      this.reads++
      return () => void this.reads--
    }
    this.emit('writing')
    this.writes++
    return () => {
      this.writes--
      outdateRequests()
    }
  }
}
