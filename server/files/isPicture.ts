import type { UploadedFile } from '../call.ts'
import { badRequest } from '../refusal.ts'

/** How files begin. Their names and types are only what the sender says. */
const pictures =
  /^(\x89PNG|\xff\xd8\xff|GIF8|BM|RIFF.{4}WEBP|.{4}ftyp(avif|heic|mif1)|(\xef\xbb\xbf)?(\s|<[?!][^>]*>|\]>)*<svg\b)/s
const videos = /^(.{4}ftyp|.E\xdf\xa3|OggS)/s

/** Templates are shown by a picture or a video, everything else by a picture. */
export function demandPicture({ field, data }: UploadedFile): void {
  const start = data.toString('latin1', 0, 1000)
  if (pictures.test(start) || (field === 'template_preview_media' && videos.test(start))) return
  throw badRequest('This is no picture')
}
