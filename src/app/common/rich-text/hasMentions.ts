/*
 * Decides which editor types have mentions; without a type there are none.
 */
import type { EditorType } from './types'

export const hasMentions = (type?: EditorType): boolean => type === 'comment' || type === 'content'
