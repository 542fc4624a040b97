import { delay } from '../delay'

/** It may still answer, and carry out what it was asked for. */
export class Silence extends Error {
  constructor() {
    super('The database on this device does not answer')
  }
}

/**
 * What a database answers, or a rejection after three seconds of silence. A page that is blocked hears nothing, so
 * that time counts little, however long it lasts.
 */
export function inTime<T>(answer: Promise<T>): Promise<T> {
  let isHeard = false
  const silence = async () => {
    for (let step = 0; step < 10 && !isHeard; step++) await delay(300)
    throw new Silence()
  }
  return Promise.race([answer.finally(() => (isHeard = true)), silence()])
}
