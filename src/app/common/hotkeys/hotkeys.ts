import { shallowReactive } from 'vue'
import { matchKeyBindingPress, parseKeybinding } from 'tinykeys'
import { openModal, type OpenDialog } from '@/app/common/modal'
import type { Screen } from '@/app/screen'
import type { Off } from '@/store'
import HotkeySheet from './HotkeySheet.vue'
import { listenToKeys } from './keyOwner'

declare module '@/app/registry' {
  interface Services {
    hotkeys: Hotkeys
  }
}

type Field = 'INPUT' | 'SELECT' | 'TEXTAREA'

export interface Hotkey {
  /** "f", "shift+s" or "mod+enter", where mod is the command key on Apple keyboards; or several of them. */
  combo: string | string[]
  /** Lists the keys in the help sheet, in the language of that moment. */
  description?: () => string
  callback(event: KeyboardEvent): unknown
  /** Fields in which the keys act as well. In all others they type. */
  allowIn?: Field[]
  /** While this gives false, the key is left to whoever else has bound it. */
  when?: (event: KeyboardEvent) => boolean
  /** Acts also while a dialog or a drop above its screen has the keys. */
  everywhere?: boolean
}

const keyNames: Record<string, string> = {
  mod: '$mod',
  shift: 'Shift',
  ctrl: 'Control',
  alt: 'Alt',
  up: 'ArrowUp',
  down: 'ArrowDown',
  left: 'ArrowLeft',
  right: 'ArrowRight',
  esc: 'Escape',
  del: 'Delete',
}

/** A sign may need the shift key, depending on the keyboard. */
function bindingsOf(combo: string): string[] {
  const binding = combo.replace(/\w+/g, (name) => keyNames[name] ?? name)
  return /^[^\w\s]$/.test(combo) ? [binding, `Shift+${binding}`] : [binding]
}

function isTypedInto({ target }: Event, allowIn: readonly string[] = []): boolean {
  if (!(target instanceof HTMLElement)) return false
  const field = target.isContentEditable ? 'TEXTAREA' : target.tagName
  return /^(INPUT|SELECT|TEXTAREA)$/.test(field) && !allowIn.includes(field)
}

/**
 * Keyboard shortcuts, each for as long as its screen lives, and the sheet that lists them. They act in the layer of
 * their screen: the page, a dialog or a drop. Of several for one key there, the newest does.
 */
export class Hotkeys {
  readonly bound = shallowReactive<Hotkey[]>([])
  private sheet?: OpenDialog<unknown>

  bind(screen: Screen, hotkeys: Hotkey[]): Off {
    const offs = hotkeys.map((hotkey) => this.bindOne(screen, hotkey))
    const off = () => offs.forEach((end) => end())
    const forget = screen.whenEnded(off)
    return () => {
      forget()
      off()
    }
  }

  toggleSheet(): void {
    if (this.sheet) {
      this.sheet.dismiss()
      return
    }
    const sheet = openModal(HotkeySheet, { hotkeys: this.bound }, { size: 'small' })
    this.sheet = sheet
    const forget = () => (this.sheet = undefined)
    sheet.then(forget, forget)
  }

  private bindOne(screen: Screen, hotkey: Hotkey): Off {
    const presses = [hotkey.combo].flat().flatMap(bindingsOf).flatMap(parseKeybinding)
    const unbind = listenToKeys({
      host: screen.host,
      everywhere: hotkey.everywhere,
      hear(event) {
        if (!presses.some((press) => matchKeyBindingPress(event, press))) return false
        if (isTypedInto(event, hotkey.allowIn)) return false
        if (hotkey.when?.(event) === false) return false
        hotkey.callback(event)
        // The letter is typed nowhere, and begins no word.
        if (event.key.length === 1) event.preventDefault()
        return true
      },
    })
    this.bound.push(hotkey)
    return () => {
      unbind()
      const index = this.bound.indexOf(hotkey)
      if (index >= 0) this.bound.splice(index, 1)
    }
  }
}
