import { computed, inject, provide, proxyRefs, ref, shallowRef, toRef, type InjectionKey } from 'vue'
import { isMirror } from '@/app/card/store/links'
import { safeColor } from '@/app/common/safe'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, ContainerLayout } from '@/services/records'
import type { CardViewProps } from '../cardViewProps'
import { keepStreamFresh } from '../tabs/keepStreamFresh'
import { cardRights } from './cardRights'
import { followCard } from './followCard'
import { loadCard, type Refusal } from './loadCard'

/** What a card view shows. All parts of the view, its tabs too, read it from here. */
export type CardView = ReturnType<typeof makeCardView>

const key: InjectionKey<CardView> = Symbol('card view')

export const useCardView = (): CardView => inject(key)!

interface CardViewEvents {
  loaded: () => void
  /** The card is no longer where it was opened. */
  leave: () => void
}

export function provideCardView(props: CardViewProps, screen: Screen, events: CardViewEvents): CardView {
  const view = makeCardView(props, screen, events)
  provide(key, view)
  return view
}

function makeCardView(props: CardViewProps, screen: Screen, { loaded, leave }: CardViewEvents) {
  const {
    activityStore,
    cardModelStore,
    cardStateStore,
    cardStore,
    cardViewTheme,
    interfaceTheme,
    projectStore,
  } = useServices()

  const shown = shallowRef<Card>()
  const isLoaded = ref(false)
  const refusal = shallowRef<Refusal>()
  const isLocked = ref(false)
  /** Of the card whose fields show. */
  const freshness = shallowRef(followCard(props.card, screen, props, leave))

  let hasLoaded = false
  async function load(): Promise<void> {
    isLoaded.value = false
    refusal.value = undefined
    const found = await loadCard(props)
    if (screen.ended) return
    shown.value = found.target
    refusal.value = found.refusal
    if (found.target) {
      followLock(found.target)
      if (found.target !== props.card)
        freshness.value = followCard(found.target, screen, { isShared: props.isShared }, leave)
    }
    isLoaded.value = true
    if (!hasLoaded) loaded()
    hasLoaded = true
  }
  void load()

  function followLock(card: Card): void {
    const read = () => (isLocked.value = cardStore.isLocked(card))
    read()
    cardStore.watchForScreen(screen, card, ['locked', 'unlocked'], read, false)
  }

  // Records change in place. A computed value would keep that to itself, so these are read anew each time.
  const card = toRef(() => live(props.card))
  /** The card whose fields show; none before a mirror has found its card. */
  const target = toRef(() => live(shown.value ?? (isMirror(card.value) ? undefined : card.value)))
  const project = toRef(() => {
    live(projectStore)
    return target.value ? projectStore.tryGetForCard(target.value) : null
  })
  /** What the fields depend on. Other changes of the card leave the set, and all its widgets, as they are. */
  const typeKey = computed(
    () =>
      project.value && [target.value!.id, target.value!.model_id, project.value.use_org_attributes].join(),
  )
  const type = computed(() => {
    live(cardModelStore)
    return typeKey.value ? cardModelStore.getCardCompositeModel(shown.value ?? props.card) : undefined
  })
  const attributes = computed(() => type.value?.attributes)
  /** The type of the card itself; null for one that has only what all cards of its workspace have. */
  const ownModel = toRef(() => (type.value?.model?.base_model_id ? null : (type.value?.model ?? null)))

  /** How the tabs were arranged for cards of this type; nothing if nobody has. */
  const savedLayout = computed((): ContainerLayout | undefined => {
    const { attribute_containers: layouts } = type.value?.model ?? {}
    const layout = Array.isArray(layouts) ? layouts : layouts?.[String(project.value?.id)]
    return layout?.length ? layout : undefined
  })

  const state = toRef(() => {
    live(cardStateStore)
    return target.value && cardStateStore.exists(target.value.state)
      ? cardStateStore.getForCard(target.value)
      : undefined
  })
  const theme = computed(() =>
    cardViewTheme.create(
      safeColor(type.value?.card_color) ?? safeColor(project.value?.color) ?? interfaceTheme.pageColor,
    ),
  )
  const targetId = computed(() => target.value?.id)
  /** The comments, logs and activities of the card. */
  const stream = computed(() =>
    targetId.value ? activityStore.getCardStream({ id: targetId.value }) : undefined,
  )
  // A shared card has come with its stream.
  const streamLoading = props.isShared ? undefined : keepStreamFresh(shown, screen)

  return proxyRefs({
    props,
    load,
    isLoaded,
    isLocked,
    refusal,
    freshness,
    card,
    target,
    project,
    type,
    ownModel,
    attributes,
    savedLayout,
    state,
    theme,
    stream,
    streamLoading,
    ...cardRights(card, target, project, () => freshness.value.isFresh),
  })
}
