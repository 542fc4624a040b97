/**
 * Before something is fetched again: where a newer version has taken the place of this one, the server no longer has
 * the files that this page knows. Only a new page can go on.
 */
export async function reloadIfReplaced(): Promise<void> {
  const isThere = await fetch(import.meta.url, { cache: 'no-store' }).then(
    // Some servers answer every unknown address with the page.
    ({ ok, headers }) => ok && !headers.get('content-type')?.includes('html'),
    () => true,
  )
  if (isThere) return
  location.reload()
  await new Promise(() => {})
}
