/*
 * Opens and closes the field for a list's title, in step with the header section of the keyboard's
 * selection. Selecting the header opens it where the title may be edited; saving or cancelling
 * sends the selection on, to the next list after Tab, else to this list's first card.
 */
import { computed, shallowRef } from 'vue'
import { groupTitleName, renameGroup } from '@/app/card-groups/renameGroup'
import { useTextOfGroups } from '@/app/card-groups/useTextOfGroups'
import type { ComposerChanges } from '@/app/common/text'
import type { GroupList } from '../groups/useGroupList'
import { isTab, passOn, usePageSection, type PagePlace } from './useSelectorPage'

/** The title of a list, written in its place. */
export function useGroupTitleEditor(list: GroupList, place: PagePlace) {
  const { selector } = place
  const isOpen = shallowRef(false)

  function start(): void {
    if (!list.canEditTitle || isOpen.value) return
    list.toggleCollapse(false)
    // Set before the header is selected: should that call `open` below, `start` returns at once.
    isOpen.value = true
    selector?.selectPage(list.page, 'header')
  }

  usePageSection(place, 'header', {
    open() {
      // Without a group there is no title to write, so the keyboard goes on to the next list's
      // header.
      if (!list.group) passOn(place, 'header')
      else if (list.canEditTitle) start()
      else selector?.unselectPage()
    },
    close: () => (isOpen.value = false),
  })

  function selectCards(): void {
    selector?.unselectPage()
    if (selector?.findPage(list.page)) selector.selectFirstOfPage(list.page)
  }

  const name = () => groupTitleName(list.group)
  useTextOfGroups(name, [list.group])

  const options = computed<ComposerChanges>(() => ({
    uuid: name(),
    inputType: 'input',
    saveBtn: false,
    saveOn: { tab: true, clickOutside: true },
    cancelOn: { clickOutside: false },
    hideOn: { save: true },
    resetOn: { save: false },
    saveChange(event, text, done, refused) {
      const title = text.trim()
      done()
      // The selection moves on without waiting for the new title to be stored; `refused` is handed
      // along for the case that it isn't.
      if (isTab(event)) passOn(place, 'header')
      else selectCards()
      renameGroup(list.group!, title, refused)
    },
    cancelChange(_event, done) {
      done()
      selectCards()
    },
  }))

  return { isOpen, start, options }
}
