/**
 * Pairs patterns for mimetypes with icon names. The order matters: `FileStore.format` takes the
 * first pair whose pattern fits, and uses its own fallback icon when none does.
 */
declare module '@/app/registry' {
  interface Services {
    fileTypes: FileType[]
  }
}

export type FileType = [mimetype: RegExp, icon: string]

const office = 'application/vnd.openxmlformats-officedocument'
const openDocument = 'application/vnd.oasis.opendocument'
/**
 * Matches one of the given types as a whole, in any case, so `text/csv; charset=utf-8` does not
 * fit `text/csv`. Only dots are escaped: a type with a plus sign would not match itself.
 */
const oneOf = (...types: string[]) =>
  new RegExp(`^(${types.map((type) => type.replaceAll('.', '\\.')).join('|')})$`, 'i')

/** Icons of files; the first that fits counts. Plug-ins add theirs at start. */
export const makeFileTypes = (): FileType[] => [
  [/^image\//i, 'fa-file-image-o'],
  [/^audio\//i, 'fa-file-audio-o'],
  [/^video\//i, 'fa-file-video-o'],
  [oneOf('text/csv'), 'fa-file-excel-o'],
  [oneOf('text/rtf'), 'fa-file-word-o'],
  [oneOf('application/pdf'), 'fa-file-pdf-o'],
  [oneOf(`${openDocument}.text`, `${office}.wordprocessingml.document`), 'fa-file-word-o'],
  [
    oneOf(`${openDocument}.spreadsheet`, 'application/vnd.ms-excel', `${office}.spreadsheetml.sheet`),
    'fa-file-excel-o',
  ],
  [
    oneOf(
      `${openDocument}.presentation`,
      'application/vnd.ms-powerpoint',
      `${office}.presentationml.presentation`,
    ),
    'fa-file-powerpoint-o',
  ],
  [oneOf('application/zip', 'application/gzip'), 'fa-file-archive-o'],
]
