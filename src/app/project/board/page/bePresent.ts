import { watch } from 'vue'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { ProjectRoom } from './projectRoom'

/** Tells the others in the room that the user is on this board, or on the card that is open above it. */
export function bePresent(screen: Screen, room: ProjectRoom, board: Card): void {
  const { cardModal, presenceService, router } = services
  const place = () => live(live(cardModal).current ?? board)
  room.whenEntered((entered) => {
    presenceService.setup(entered, place())
    return watch([() => place().title, router.currentRoute], ([title]) =>
      presenceService.updateCurrentLocation(title),
    )
  })
  screen.whenEnded(() => presenceService.reset())
}
