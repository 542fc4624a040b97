import './drag.css'

export { DragScrollHelper } from './DragScrollHelper'
export { itemOf, vDragItem } from './lists'
export { registerList, useDragList } from './useDragList'
export type * from './types'
