/** The files that are dropped or pasted. Folders, which look like empty files, are not. */
export const filesIn = (data: DataTransfer | null): File[] =>
  Array.from(data?.items ?? [])
    .filter((item) => item.kind === 'file' && !item.webkitGetAsEntry()?.isDirectory)
    .flatMap((item) => item.getAsFile() ?? [])

/**
 * The files of a paste that is meant to bring files. Spreadsheets add a picture of the cells to their text; beside a
 * copied file, its name may stand as text.
 */
export function pastedFiles(data: DataTransfer | null): File[] {
  const files = filesIn(data)
  const text = data?.getData('text/plain').trim()
  return !text || files.some(({ name }) => text.split(/\s*[\r\n]\s*/).includes(name)) ? files : []
}
