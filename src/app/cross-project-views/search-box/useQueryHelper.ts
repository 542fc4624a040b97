import { shallowRef, type Ref } from 'vue'
import type { Drop } from '@/app/common/drops'
import { latest } from '@/app/common/latest'
import { focusFirst } from '@/app/common/layers/focus'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { FilterScope } from '@/services/records'
import CardsViewSearchBoxHelper from './CardsViewSearchBoxHelper.vue'
import type { FilterableFields } from './helperMenu'

export const helperClass = 'cards-view-search-box-helper-drop'

interface Box {
  form: Readonly<Ref<HTMLElement | null>>
  scopes: () => FilterScope[] | null | undefined
  append: (term: string) => void
  /** Whether the helper is still wanted when its fields have come. */
  isWanted: () => boolean
}

/** The drop of ready conditions below a search box. It leaves the focus in the box. */
export function useQueryHelper({ form, scopes, append, isWanted }: Box) {
  const { customSerializer, dropdown, searchService } = useServices()
  const screen = useScreen()
  const newest = latest()
  const drop = shallowRef<Drop>()
  let fields: FilterableFields | undefined

  async function fetchFields(): Promise<FilterableFields> {
    const filter_scopes = customSerializer.filterScopesToString(scopes())
    return (await searchService.list_filterable_fields.prepare({ filter_scopes }).get<FilterableFields>())
      .data
  }

  async function open(): Promise<void> {
    if (drop.value) return
    // A failure has had its alert; the next time asks again.
    fields ??= await newest(fetchFields()).catch(() => undefined)
    if (!fields || !form.value || !isWanted()) return
    drop.value = dropdown.open(form.value, screen, {
      content: CardsViewSearchBoxHelper,
      contentProps: {
        filterableFields: fields,
        scopes: scopes(),
        onAppend: append,
        onUpdate: () => dropdown.updateOnNextFrame(drop.value),
      },
      classes: helperClass,
      openOn: null,
      neverSheet: true,
      _withBackground: false,
      attachOptions: { attachment: 'top left', targetAttachment: 'bottom left', offset: '-4px 0' },
    })
    drop.value.on('close', () => (drop.value = undefined))
  }

  function close(): void {
    newest.cancel()
    drop.value?.destroy()
  }

  return {
    isOpen: () => !!drop.value,
    holds: (node: EventTarget | null) => node instanceof Node && !!drop.value?.layer.contains(node),
    open,
    close,
    /** The keyboard goes on in its menu. */
    enter: () => focusFirst(drop.value?.element?.querySelector<HTMLElement>('.menu-items button')),
    /** Another search may have other fields. */
    forget: () => void (fields = undefined),
  }
}
