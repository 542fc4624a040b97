/*
 * Connects the sharing controls of a card or view with the server. The token held in the object's
 * store is what both the token and the link are computed from, so sharing, ending and checking a
 * share take effect by writing that one field. The forms attached to a shared page are kept in a
 * local list instead, which is emptied and asked for again whenever the token changes.
 */
import { computed, shallowRef, watch } from 'vue'
import { sendAgain, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, quietly, write } from '@/app/common/records/write'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Id, RequestForm, ShareLink } from '@/services/records'
import { Matchers } from '@/store'

export interface Shared {
  objectId: Id
  objectType: 'card' | 'view'
}

const anybodyWithTheLink = 2

/** The link by which strangers read a card or a view. */
export function useShare({ objectId: id, objectType }: Shared) {
  const { baseUrl, cardStore, router, share_objectsService, viewStore } = useServices()
  const store = objectType === 'card' ? cardStore : viewStore
  const object = store.get(id)
  // The id is copied at set-up, so the returned project and the request that creates a share keep
  // it even if the object changes later.
  const project = { id: object.project_id! }

  const token = computed(() => live(object).share_token)
  // Without a token this yields the empty token itself, so there is no link to show.
  const link = computed(
    () => token.value && baseUrl.ofPage(router.resolve({ name: 'share', params: { token: token.value } })),
  )

  function keep(share_token: string | null): void {
    // An answer may arrive after the object has left the store; it is then dropped.
    if (store.exists(id)) store.update({ id, share_token })
  }

  /** A colleague may have ended it, which nobody is told of. */
  const check = () =>
    quietly(share_objectsService.get.prepare({ token: token.value! }).get).catch(
      ({ status }: ApiFailure) => void (status === 404 && keep(null)),
    )

  const share = () =>
    write({
      send: sendAgain(
        share_objectsService.create.prepare({
          project_id: project.id,
          object_type: objectType,
          object_id: id,
        }).post,
      ),
      save: ({ token }: ShareLink) => keep(token),
    })

  // Needs a token, which is read at the moment of the call.
  const unshare = () =>
    write({
      send: sendRemoval(share_objectsService.delete.prepare({ token: token.value! }).delete),
      save: () => keep(null),
    })

  return { project, token, link, check, share, unshare }
}

/** The public forms of a workspace, and which of them the shared page of a view leads to. */
export function useSharedForms(project: { id: number }, getToken: () => string | null | undefined) {
  const { requestFormStore, requestFormStoreLoader, share_objectsService } = useServices()
  // Nobody waits for the loading: the list below is computed from the store and fills when the
  // records arrive.
  void requestFormStoreLoader.loadAllForProject(project)

  const forms = computed(() =>
    live(requestFormStore)
      .scopedByProject(project)
      .query({ public_permission: anybodyWithTheLink })
      .toArray(),
  )
  const attachedIds = shallowRef<number[]>([])
  // Remembers the token a request was made with. If "a" was asked for and the view now has "b",
  // the late answer for "a" is ignored and cannot overwrite the forms of "b".
  const keepFor = (token: string) => (answer: ShareLink) => {
    if (token === getToken()) attachedIds.value = answer.forms.map(({ id }) => id)
  }

  watch(
    getToken,
    (token) => {
      // Emptied before asking, so that forms of the former page do not count as attached
      // meanwhile; without a token the list stays empty.
      attachedIds.value = []
      if (token) void share_objectsService.get.prepare({ token }).get(keepFor(token))
    },
    { immediate: true },
  )

  const isAttached = ({ id }: RequestForm) => attachedIds.value.includes(id)

  // Adds or removes by what the list says at the time of the call, and needs a token.
  function toggle(form: RequestForm): void {
    const values = { token: getToken()!, request_form_id: form.id }
    const { add_form, get, remove_form } = share_objectsService
    const hasForm = Matchers.arrayOfObjMatch({ id: form.id })
    // Pairs the request with the forms its success would show. For an attached form 7 that is the
    // removal and a list without id 7; otherwise the addition and a list with it.
    const [send, forms] = isAttached(form)
      ? [remove_form.prepare(values).delete, Matchers.not(hasForm)]
      : [add_form.prepare(values).post, hasForm]
    void write({
      send,
      lookUp: ifChanged<ShareLink>(get(values.token).get, { forms }),
      save: keepFor(values.token),
    })
  }

  return { forms, isAttached, toggle }
}
