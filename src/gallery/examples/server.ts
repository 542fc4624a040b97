/*
 * Importing this module replaces several services with fixed or delayed answers, so components can
 * run without a server. It also exports an upload that can be refused, and the pictures and people
 * for the examples.
 */
import '@/app/main'
import '@/services'
import { replaceService } from '@/app/registry'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import { delay } from '@/store/delay'

/** Stands for a request that takes a second to send its files, and may then be refused. */
export const slowUpload = (refusal?: string) =>
  (async (_done: null, failed: OnFailure, { onProgress }: HttpOptions) => {
    // 21 steps, from 0 to 100 percent, of 50 ms each make a little over a second.
    for (let percent = 0; percent <= 100; percent += 5) {
      onProgress?.(percent)
      await delay(50)
    }
    // A refusal comes only after 100 percent has been reported.
    if (refusal) failed(new ApiFailure(403, { error: refusal }))
  }) as unknown as Send

export const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="960" height="640"><rect width="100%" height="100%" fill="${color}"/><circle cx="480" cy="320" r="200" fill="#fff" opacity=".4"/></svg>`,
  )}`

export const people = ['Amal Haddad', 'Bruno Costa', 'Chloé Martin', 'Dmitri Orlov', 'Ewa Nowak'].map(
  (display_name, index) => {
    const username = display_name.split(' ')[0].toLowerCase()
    return {
      id: index + 1,
      display_name,
      username,
      email: `${username}@example.com`,
      avatar: picture(`hsl(${index * 70} 45% 45%)`),
    }
  },
)

/** Answers like the server, with what `find` makes of the values. */
const answering = (find: (...values: string[]) => unknown) =>
  ((...values: string[]) => ({
    // `find` runs when the 200 ms are over, not when `get` is called.
    get: (done: (data: unknown) => void) => setTimeout(() => done(find(...values)), 200),
  })) as never

// The user here may do everything but administer the product.
replaceService('currentUser', { can_autocomplete_invites: true, is_morvane_admin: false })
// Case is ignored: "MA" finds Amal Haddad and Chloé Martin, and an empty text finds everybody.
replaceService('userService', {
  autocomplete_invites: answering((text) =>
    people
      .filter(({ display_name }) => display_name.toLowerCase().includes(text.toLowerCase()))
      .map(({ display_name, email }) => ({ name: display_name, email })),
  ),
})
replaceService('projectStore', { tryGetForCard: () => ({}) as never })
replaceService('rolePermissions', { canEditCard: () => true })
// Only ids 0 and 1 have a colour; for others it is undefined. `Number` also accepts an id given as
// a string.
replaceService('teamStore', { tryGet: (id) => ({ color: ['#8367C7', '#FED766'][Number(id)] }) as never })
