/** The shortest of many runs of each, in milliseconds, by turns: what disturbs a run only ever makes it longer. */
export function times(...tasks: (() => () => unknown)[]): number[] {
  const best = tasks.map(() => Infinity)
  for (let run = 0; run < 40; run++) {
    tasks.forEach((prepare, i) => {
      const task = prepare()
      const start = performance.now()
      task()
      best[i] = Math.min(best[i], performance.now() - start)
    })
  }
  return best
}

/** Prints two times, and lets the benchmark fail if the first is more than `limit` times the second. */
export function compare(what: string, [ours, other]: number[], limit: number): void {
  const ratio = ours / other
  const verdict = ratio <= limit ? 'ok' : 'TOO SLOW'
  if (ratio > limit) process.exitCode = 1
  const figures = [ours, other].map((time) => `${time.toFixed(3)} ms`.padStart(12)).join('')
  console.log(`${what.padEnd(58)}${figures}${ratio.toFixed(2).padStart(8)} (at most ${limit}) ${verdict}`)
}
