import { watch } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import type { BoardScope } from '../boardScope'

/** The cover of the workspace lies behind the page while its board is open. */
export function useBoardPicture(getScope: () => BoardScope | undefined): void {
  const { appBackgroundImage } = useServices()
  const cover = () => live(getScope()?.project)?.image_cover_url
  appBackgroundImage.bindToScope(useScreen(), cover())
  watch(cover, (url) => appBackgroundImage.set(url))
}
