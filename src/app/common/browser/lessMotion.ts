/** Styles heed this by themselves; scripts that scroll, draw or play have to ask. */
export const lessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/** For scrolling by a script. */
export const smoothly = (): ScrollBehavior => (lessMotion() ? 'instant' : 'smooth')
