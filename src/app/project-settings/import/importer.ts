/*
 * Describes the data of an import: the kinds of source, what is discovered in one, and the
 * request. A request joins the importer's name and options with a form of source and, if fields
 * were mapped, the mapping.
 */
import type { OptionValues } from '@/app/common/options'
import type { OptionSpec } from '@/services/records'
import type { FieldId, ImportMapping } from './mapping'

/** A kind of source that the server can read. */
export interface Importer {
  name: string
  title: string
  logo: string
  description?: string
  import_from: 'remote' | 'file'
  needs_authorization: boolean
  require_mapping: boolean
  support_updates: boolean
  new_projects_only: boolean
  options: OptionSpec[]
  /** What the source calls its fields. */
  mapping_word: string
}

export type RemoteProject = [id: string | number, title: string]
export type SourceField = [id: FieldId, label: string]

export interface Discovery {
  fields: SourceField[]
  file_id?: string | number
  error?: unknown
}

/**
 * The forms are told apart by their keys: a title is found only with a remote source.
 */
export type ImportSource =
  { remote_id: RemoteProject[0]; title: string } | { discover_file_id: Discovery['file_id'] } | { file: File }

export interface MappingRequest {
  mapping: ImportMapping
  /**
   * Null if no card is to be updated. As an id may be 0, compare with null instead of testing for
   * falsy.
   */
  update_field: FieldId | null
  update_only: boolean
}

export type ImportRequest = { name: string; options?: OptionValues } & Partial<MappingRequest> & ImportSource
