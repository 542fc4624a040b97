import type { ObjectDirective } from 'vue'
import type { Drop } from '@/app/common/drops'
import { Injectable, services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { UserRef } from '@/services/records'
import type { Off } from '@/store'
import UserInfoCard from './UserInfoCard.vue'

declare module '@/app/registry' {
  interface Services {
    userAvatarPopover: UserAvatarPopover
  }
}

/** Who a picture shows, and what to say about them, such as their role. */
export interface ShownUser {
  user: Pick<UserRef, 'avatar' | 'display_name' | 'username'>
  labels?: string | string[] | null
}

/** The pointer may pass over a row of faces without cards flashing up. */
const delay = 250

/** Shows a card about a person while the pointer rests on an element. */
export class UserAvatarPopover extends Injectable('dropdown') {
  /** `shown` is asked each time. The answer takes the card away for good. */
  attach(anchor: HTMLElement, shown: () => ShownUser): Off {
    let drop: Drop | undefined
    let timer: ReturnType<typeof setTimeout> | undefined

    const open = () => {
      const { user, labels } = shown()
      drop = this.dropdown.open(anchor, rootScreen, {
        content: UserInfoCard,
        contentProps: { user, labels: [labels ?? []].flat() },
        classes: 'drop-theme-arrow user-avatar-popover',
        openOn: 'hover',
        neverSheet: true,
        _closeOtherDrops: false,
        _withBackground: false,
      })
    }
    const enter = ({ pointerType }: PointerEvent) => {
      if (pointerType === 'mouse' && !drop?.isOpened()) timer = setTimeout(open, delay)
    }
    const leave = () => clearTimeout(timer)
    anchor.addEventListener('pointerenter', enter)
    anchor.addEventListener('pointerleave', leave)
    return () => {
      leave()
      drop?.destroy()
      anchor.removeEventListener('pointerenter', enter)
      anchor.removeEventListener('pointerleave', leave)
    }
  }
}

const attached = new WeakMap<HTMLElement, { shown: ShownUser; off: Off }>()

/** `v-user-avatar-popover="{ user, labels }"` */
export const vUserAvatarPopover: ObjectDirective<HTMLElement, ShownUser> = {
  mounted(element, { value }) {
    const off = services.userAvatarPopover.attach(element, () => attached.get(element)!.shown)
    attached.set(element, { shown: value, off })
  },
  updated(element, { value }) {
    attached.get(element)!.shown = value
  },
  beforeUnmount(element) {
    attached.get(element)?.off()
  },
}
