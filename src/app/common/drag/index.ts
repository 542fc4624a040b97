import './drag.css'

export { DragScrollHelper } from './DragScrollHelper'
export { itemOf, vDragItem } from './lists'
export { moveItems } from './moveItems'
export { registerList, useDragList } from './useDragList'
export type * from './types'
