import { lazy } from '@/app/common/lazy'

/** Edits the link that shares a card or a view: `params: { object_id, object_type: 'card' }`. */
export const SharingEditorMenu = lazy(() => import('./SharingEditorMenuComponent.vue'))
