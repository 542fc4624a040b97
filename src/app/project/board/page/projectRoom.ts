import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { TarselPushRoom } from '@/services/push/room'

interface Stay {
  room: Promise<TarselPushRoom>
  visitors: number
}

const stays = new Map<string, Stay>()

/**
 * The push room of a workspace for as long as the screen is open. Boards of one workspace that follow each other quickly
 * share their stay: the end of one page must not close the door behind the next.
 */
export async function enterRoom(name: string, screen: Screen): Promise<TarselPushRoom> {
  const stay = stays.get(name) ?? { room: services.pushService.join(name), visitors: 0 }
  stays.set(name, stay)
  stay.visitors++
  const leave = (room?: TarselPushRoom) => {
    if (stay.visitors || stays.get(name) !== stay) return
    stays.delete(name)
    room?.leave()
  }
  screen.whenEnded(() => {
    stay.visitors--
    void stay.room.then(leave, () => leave())
  })
  return stay.room
}

/** Hears the events of the room on behalf of a screen, and no longer than that. */
export const roomFor = (room: TarselPushRoom, screen: Screen): Pick<TarselPushRoom, 'on'> => ({
  on(event, listener) {
    const off = room.on(event, listener)
    screen.whenEnded(off)
    return off
  },
})
