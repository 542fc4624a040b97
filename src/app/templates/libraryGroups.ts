import { shallowReactive } from 'vue'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { LibraryTemplate } from './templateLibrary'

/** An organisation, or the user's own space. */
interface TemplateOwner {
  id: number | 'private'
  name: string
}

export interface LibraryGroups {
  /** Of the published templates, in the server's order. */
  tags: string[]
  /** By tag, by `recentKey` and by `ownerKey`. */
  templatesByTags: Map<string, LibraryTemplate[]>
  /** Those that have templates. */
  orgs: TemplateOwner[]
  featuredOrgTemplates?: LibraryTemplate[]
  loading: boolean
  /** Whether everything has arrived. A failure has been reported, and leaves what the others brought. */
  done: Promise<boolean>
}

export const recentKey = '__recent__'
export const ownerKey = ({ id }: TemplateOwner): string => `__org${id}__`

const featuredOfOrg = 5

/** All templates that the user may start from. The groups fill as the answers come. */
export function loadLibraryGroups(): LibraryGroups {
  const { appContext, currentUser, templateLibrary, template_libraryService: library } = services
  const templatesByTags = shallowReactive(new Map<string, LibraryTemplate[]>())

  async function loadPublished() {
    const [tags, published] = await templateLibrary.loadTemplates()
    for (const [tag, templates] of published) templatesByTags.set(tag, templates)
    groups.tags = tags
  }

  async function loadRecent() {
    templatesByTags.set(recentKey, (await library.list_used().get<LibraryTemplate[]>()).data)
  }

  async function loadOwned(owner: TemplateOwner, send: Send) {
    const templates = (await send<LibraryTemplate[]>()).data.map((template) => ({
      ...template,
      noview: true,
    }))
    if (!templates.length) return
    templatesByTags.set(ownerKey(owner), templates)
    groups.orgs = [...groups.orgs, owner]
    if (focus) groups.featuredOrgTemplates = focus === 'org' ? templates.slice(0, featuredOfOrg) : templates
  }

  const { focus, organizations } = appContext
  const loads = [loadPublished()]
  if (currentUser.isAuthenticated()) {
    loads.push(
      loadRecent(),
      ...organizations.map(([org]) => loadOwned(org, library.list_from_org(org.id).get)),
    )
    if (focus !== 'org') {
      loads.push(
        loadOwned({ id: 'private', name: _('Your private templates') }, library.list_from_user().get),
      )
    }
  }

  const groups: LibraryGroups = shallowReactive({
    tags: [],
    templatesByTags,
    orgs: [],
    loading: true,
    done: Promise.all(loads)
      .then(
        () => true,
        () => false,
      )
      .finally(() => (groups.loading = false)),
  })
  return groups
}
