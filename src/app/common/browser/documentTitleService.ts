/*
 * Builds the window title from a badge, a subtitle and the title that the document had when the
 * object was made. Changes set a field and then write the whole title anew. Replaced subtitles
 * wait on a stack, so reverts have to come in the reverse order of the updates.
 */
import type { Screen } from '@/app/screen'

declare module '@/app/registry' {
  interface Services {
    documentTitleService: DocumentTitle
  }
}

/** The window's title: "(3) Sprint | Morvane". */
export class DocumentTitle {
  readonly separator = ' | '
  subtitle: string | null = null
  badge: string | number | null = null
  private readonly title = document.title
  private readonly earlier: (string | null)[] = []

  update(): void {
    // Only null hides the badge: 0 gives "(0) ".
    const badge = this.badge === null ? '' : `(${this.badge}) `
    const subtitle = this.subtitle ? this.subtitle + this.separator : ''
    document.title = badge + subtitle + this.title
  }

  updateSubtitle(text: string, withoutHistory = false): void {
    if (!withoutHistory) this.earlier.push(this.subtitle)
    this.subtitle = text
    this.update()
  }

  revertSubtitle(): void {
    // The length decides, since a popped null is a valid entry: it means that there was no
    // subtitle.
    if (this.earlier.length) this.subtitle = this.earlier.pop()!
    this.update()
  }

  /** The subtitle for as long as the screen is open. */
  subtitleOnScope(screen: Screen, text: string): void {
    this.updateSubtitle(text)
    screen.whenEnded(() => this.revertSubtitle())
  }

  /** For good: what is reverted later brings nothing back. */
  clearSubtitle(): void {
    this.earlier.length = 0
    this.subtitle = null
    this.update()
  }

  updateBadge(badge: string | number): void {
    this.badge = badge
    this.update()
  }

  clearBadge(): void {
    this.badge = null
    this.update()
  }
}
