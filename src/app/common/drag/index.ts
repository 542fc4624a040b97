import './drag.css'

export { copyOf } from './copyOf'
export { DragScrollHelper } from './DragScrollHelper'
export { itemOf, vDragItem } from './lists'
export { moveItems } from './moveItems'
export { awaitLift, followPointer, keepFromBrowser, mayLift } from './pointer'
export { registerList, useDragList } from './useDragList'
export type * from './types'
