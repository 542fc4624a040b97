import { shallowReactive, type Component } from 'vue'
import type { Screen } from '@/app/screen'
import { Emitter, type Off } from '@/store/emitter'
import { focusFirst, isTextField, keepTabInside } from '../layers/focus'
import { openLayer, returnFocus } from '../layers/layers'
import { mountApart } from '../layers/mountApart'
import { Attachment } from './attachment'
import { isSheet, type DropConfig } from './dropConfig'
import { DropContent } from './DropContent'
import { nameOf } from './nameOf'
import {
  closeOnClickOutside,
  closeOnResize,
  guardPresses,
  openOnHover,
  toggleOnClick,
  waitToOpen,
} from './triggers'
import './drop.css'

interface DropEvents {
  open: []
  close: []
  /** The mouse is about to open the drop, or to close it. */
  hoverin: []
  hoverout: []
}

const openDrops: Drop[] = []

/** An element that hangs on another one, above the page. It ends with the screen that opened it. */
export class Drop {
  /** None once the drop has been destroyed. */
  element: HTMLElement | null
  /** Holds the drop and its background. */
  readonly layer = document.createElement('div')
  readonly shown: { content?: Component; props?: object }
  /** Closed for good, and about to be destroyed. */
  isEnding = false
  /** When the drop last opened or closed, so that one click does not toggle it twice. */
  changedAt = 0

  private readonly content = document.createElement('div')
  private readonly events = new Emitter<DropEvents>()
  private readonly attachment: Attachment
  private readonly endings: Off[]
  private closings: Off[] = []
  private presses?: ReturnType<typeof guardPresses>
  private stopWaiting?: Off

  constructor(
    public target: HTMLElement,
    /** The screen that opens the drop. */
    readonly screen: Screen | undefined,
    readonly options: DropConfig,
  ) {
    const element = document.createElement('div')
    element.className = `drop ${options.classes ?? ''}`
    element.classList.toggle('never-sheet', !!options.neverSheet)
    element.tabIndex = -1
    element.role = 'dialog'
    element.addEventListener('keydown', (event) => keepTabInside(element, event))
    if (options._withBackground) this.addBackground()
    this.layer.append(element)
    this.element = element
    this.content.className = 'drop-content'
    this.shown = shallowReactive({ content: options.content, props: options.contentProps })
    this.attachment = new Attachment(element, target, options)
    this.endings = [toggleOnClick(this)]
    if (options.openOn === 'hover') this.endings.push(openOnHover(this))
    if (screen) this.endings.push(screen.whenEnded(() => this.destroy()))
  }

  on<Name extends keyof DropEvents>(name: Name, listener: (...args: DropEvents[Name]) => void): Off {
    return this.events.on(name, listener)
  }

  trigger(name: keyof DropEvents): void {
    this.events.emit(name)
  }

  isOpened(): boolean {
    return openDrops.includes(this)
  }

  /** It has been asked for, and opens as soon as its content is ready to be seen. */
  get isComing(): boolean {
    return !!this.stopWaiting
  }

  open(): void {
    const { element, target, options } = this
    if (!element || this.isEnding || this.isOpened()) return
    if (options._closeOtherDrops !== false) this.closeOthers()
    openDrops.push(this)
    this.changedAt = performance.now()

    const { byMouse } = this
    const { activeElement } = document
    const opener = byMouse ? null : target.contains(activeElement) ? activeElement : target
    this.presses = guardPresses(element)
    // A screen reader names the drop as it names what opened it.
    element.ariaLabel = nameOf(target)
    this.closings = [
      openLayer({
        element: this.layer,
        modal: false,
        close: (reason) => (reason === 'page left' ? this.shut() : this.close()),
        opener,
      }),
      closeOnClickOutside(this),
      this.presses.off,
    ]
    if (options._closeOnResize) this.closings.push(closeOnResize(this))
    this.render()
    this.closings.push(this.attachment.hold())
    this.events.emit('open')
    if (!byMouse) this.takeFocus(element)
    this.endWait()
  }

  /** Draws the content before the drop opens, for content that says when it is ready to be seen. */
  render(): void {
    if (!this.element || this.content.parentNode) return
    if (!this.isOpened() && !this.byMouse) this.stopWaiting = waitToOpen(this)
    this.element.append(this.content)
    this.endings.push(mountApart(this.content, DropContent, { drop: this }))
  }

  /** Places the drop again. */
  position(): void {
    if (this.isOpened()) this.attachment.update()
  }

  /** Its target has been drawn anew somewhere else. */
  moveTo(target: HTMLElement): void {
    this.target = target
    this.attachment.moveTo(target)
    returnFocus(target)
  }

  close(event?: Event): void {
    if (!this.isOpened()) return
    const { beforeClose } = this.options
    const refused = beforeClose ? beforeClose(event) === false : this.presses?.inField()
    if (!refused) this.shut()
  }

  destroy(): void {
    if (!this.element) return
    if (this.isOpened()) this.shut()
    else if (this.isComing) this.events.emit('close')
    this.endWait()
    this.element = null
    for (const step of this.endings) step()
  }

  private get byMouse(): boolean {
    return this.options.openOn === 'hover' && !isSheet(this.options)
  }

  private endWait(): void {
    this.stopWaiting?.()
    this.stopWaiting = undefined
  }

  private shut(): void {
    openDrops.splice(openDrops.indexOf(this), 1)
    this.changedAt = performance.now()
    for (const step of this.closings) step()
    this.layer.remove()
    this.events.emit('close')
    if (!this.options._destroyOnClose) return
    this.isEnding = true
    requestAnimationFrame(() => this.destroy())
  }

  /** All but the drop that holds the target, and those that wait below a dialog. */
  private closeOthers(): void {
    const { family } = this.options
    for (const other of [...openDrops]) {
      if (family && other.options.family !== family) continue
      if (!other.layer.inert && !other.element?.contains(this.target)) other.close()
    }
  }

  private takeFocus(element: HTMLElement): void {
    const { activeElement } = document
    if (element.contains(activeElement)) return
    const wanted = element.querySelector<HTMLElement>('[autofocus]')
    // A field that shows suggestions in a drop keeps the focus.
    if (wanted || !isTextField(activeElement)) focusFirst(wanted, element)
  }

  private addBackground(): void {
    const background = document.createElement('div')
    background.className = 'drop-background'
    background.addEventListener('click', (event) => {
      event.preventDefault()
      event.stopPropagation()
      if (this.options._closeOnBackgroundClick) this.close(event)
    })
    this.layer.append(background)
  }
}
