import { _, translation } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Project } from '@/services/records'
import { nextPageOf } from '@/store'

declare module '@/app/registry' {
  interface Services {
    templateLibrary: TemplateLibrary
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    /** One tag for everybody, or one for each language. */
    template_library_featured_tag?: string | Record<string, string | undefined> | null
  }
}

export interface LibraryTemplate extends Project {
  /** Markdown. */
  description?: string | null
  tags: string[]
  icon?: string
  preview_media_url?: string | null
  /** People know their own templates: these open the creator without being presented first. */
  noview?: boolean
}

/** The templates that the service publishes. */
export class TemplateLibrary extends Injectable('config', 'template_libraryService') {
  /** Its templates stand on the start page, and it is offered nowhere else. */
  get featuredTag(): string | undefined {
    const tag = this.config.template_library_featured_tag ?? undefined
    return typeof tag === 'object' ? tag[translation.locale] : tag
  }

  /** Never settles after a failure, which has been reported. */
  loadTags(): Promise<string[]> {
    return new Promise((resolve) => void this.template_libraryService.list_tags().get<string[]>(resolve))
  }

  async loadTemplates(page = 1): Promise<[tags: string[], templatesByTags: Map<string, LibraryTemplate[]>]> {
    const [{ data: tags }, templates] = await Promise.all([
      this.template_libraryService.list_tags().get<string[]>(),
      this.loadPages(page),
    ])
    const untagged = _('Untagged')
    const groups = new Map<string, LibraryTemplate[]>()
    for (const template of templates) {
      for (const tag of template.tags.length ? template.tags : [untagged]) {
        groups.set(tag, [...(groups.get(tag) ?? []), template])
      }
    }
    return [[...new Set(groups.has(untagged) ? [...tags, untagged] : tags)], groups]
  }

  private async loadPages(page: number): Promise<LibraryTemplate[]> {
    const request = this.template_libraryService.list_templates.prepare({ page })
    const { data, headers } = await request.get<LibraryTemplate[]>()
    const next = Number(nextPageOf({ headers }))
    return next ? [...data, ...(await this.loadPages(next))] : data
  }
}
