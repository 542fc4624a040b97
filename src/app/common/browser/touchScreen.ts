/**
 * Whether fingers are what the device is mostly used with. Its keyboard then covers half of the page: what can be
 * chosen without typing shows first, and a filter takes the focus only when it is tapped.
 */
export const isTouchScreen = (): boolean => matchMedia('(pointer: coarse)').matches
