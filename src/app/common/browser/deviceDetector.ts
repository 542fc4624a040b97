/**
 * Tells browsers apart by their user agent, and touch by what the document and navigator report.
 */
declare module '@/app/registry' {
  interface Services {
    deviceDetector: typeof deviceDetector
  }
}

export const deviceDetector = {
  isFirefox: () => navigator.userAgent.toLowerCase().includes('firefox'),
  isIE: () => /MSIE |Trident\//.test(navigator.userAgent),
  hasTouchEvents: () => 'ontouchstart' in document || navigator.maxTouchPoints > 0,
}
