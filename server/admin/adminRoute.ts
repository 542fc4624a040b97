import type { SentAs } from '../../src/services/resources/resource.ts'
import type { Call } from '../call.ts'
import { forbidden } from '../refusal.ts'
import { route, type ActionName } from '../routes.ts'
import { addCrowdOnce } from '../sample/crowd.ts'

/** A route for the administrators of the server, and nobody else. */
export function adminRoute(
  name: Extract<ActionName, `admin.${string}`>,
  method: SentAs,
  answer: (call: Call) => unknown,
): void {
  route(name, method, (call) => {
    if (!call.user.is_morvane_admin) throw forbidden()
    addCrowdOnce()
    return answer(call)
  })
}
