import { shallowRef } from 'vue'

/**
 * The dashboard covers the page, and the page the screen where the browser can do that. Were the dashboard alone put
 * in full screen, its dialogs and menus would open out of sight.
 */
export const isFullScreen = shallowRef(false)

export function leaveFullScreen(): void {
  if (isFullScreen.value && document.fullscreenElement) void document.exitFullscreen()
  isFullScreen.value = false
}

export function toggleFullscreen(): void {
  if (isFullScreen.value) return leaveFullScreen()
  isFullScreen.value = true
  if (document.fullscreenEnabled) document.documentElement.requestFullscreen().catch(() => {})
}
