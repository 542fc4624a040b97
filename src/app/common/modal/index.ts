export { default as CloseButton } from './CloseButton.vue'
export { Dismissed, openModal, type ModalOptions, type OpenDialog } from './openModal'
export { default as ModalFrame } from './ModalFrame.vue'
export { useModalWindow } from './modalWindow'
