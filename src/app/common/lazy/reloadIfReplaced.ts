/** Some servers answer for a file that they don't have with the page. Trouble of theirs says nothing about it. */
const isGone = ({ ok, status, headers }: Response) =>
  ok ? !!headers.get('content-type')?.includes('html') : [403, 404, 410].includes(status)

/**
 * Before something is fetched again: where a newer version has taken the place of this one, the server no longer has
 * the files that this page knows. Only a new page can go on, at the address that was wanted.
 */
export async function reloadIfReplaced(address?: string): Promise<void> {
  if (!(await fetch(import.meta.url, { cache: 'no-store' }).then(isGone, () => false))) return
  if (address) history.pushState(null, '', address)
  location.reload()
  await new Promise(() => {})
}
