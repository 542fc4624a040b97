type Load = () => Promise<unknown>

const wanted = new Set<Load>()
const fetched = new WeakSet<Load>()

/** Marks code as needed without a connection. Lazy components are marked by themselves. */
export function neededOffline<L extends Load>(load: L): L {
  wanted.add(load)
  return load
}

const idle = () =>
  new Promise((resolve) =>
    typeof requestIdleCallback === 'function' ? requestIdleCallback(resolve) : setTimeout(resolve, 50),
  )

/**
 * Fetches all such code while the page has nothing else to do, one piece at a time: each may name further ones.
 * Answers whether all has arrived.
 */
export async function prefetch(): Promise<boolean> {
  const failed = new Set<Load>()
  while (navigator.onLine) {
    await idle()
    const next = [...wanted].find((load) => !fetched.has(load) && !failed.has(load))
    if (!next) return !failed.size
    await next().then(
      () => fetched.add(next),
      () => failed.add(next),
    )
  }
  return false
}
