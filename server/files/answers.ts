/*
 * Describes a stored file to clients: its bytes become a size, and its key shows only within the
 * address.
 */
import type { StoredFile as FileRecord } from '../../src/services/records.ts'
import type { StoredFile } from '../db.ts'

export const fileAnswer = ({ id, key, name, mimetype, data }: StoredFile): FileRecord => ({
  id,
  name,
  url: `/files/${key}/${encodeURIComponent(name)}`,
  mimetype,
  isImage: mimetype?.startsWith('image/') ?? false,
  size: data.length,
})
