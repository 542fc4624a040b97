import { computed, inject, nextTick, provide, proxyRefs, ref, shallowRef, type InjectionKey } from 'vue'
import { makeTurns } from '@/app/common/records/makeTurns'
import { alerted } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { ContainerLayout } from '@/services/records'
import type { PastedImage } from '../paste/imagePasteService'
import { useCardView } from '../view/useCardView'
import type { CardViewPanel } from './cardViewPanels'
import { completeLayout, moveTab, removeTab, type TabPlace } from './panelLayout'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** Sent to the tabs after an option of one of them was switched. */
    cardViewOptionToggled: []
    /** Sent to the tabs, for a new comment with the picture in it. */
    'panel:openCommentEditorWithPastedImage': [image: PastedImage]
    /** The same, once the tab with the comments shows. */
    'stream:openCommentEditorWithPastedImage': [image: PastedImage]
  }
}

/** Tabs that stand together and show one at a time. */
export interface PanelSection {
  /** Its place in the layout. */
  index: number
  panels: CardViewPanel[]
  current: CardViewPanel
}

/** The tabs of the open card, and what the user does with them. */
export type Panels = ReturnType<typeof makePanels>

const key: InjectionKey<Panels> = Symbol('card view panels')
export const usePanels = (): Panels => inject(key)!

export function providePanels(screen: Screen): Panels {
  const panels = makePanels()
  provide(key, panels)
  screen.on('panel:openCommentEditorWithPastedImage', (image) => {
    if (!panels.sections.some((section) => section.panels.some(({ name }) => name === '__stream__'))) return
    panels.select('__stream__')
    void nextTick(() => screen.broadcast('stream:openCommentEditorWithPastedImage', image))
  })
  return panels
}

function makePanels() {
  const view = useCardView()
  const { cardModelActions, cardModelStore, cardViewPanels, swalService } = useServices()

  const builtin = new Map(cardViewPanels.get().map((panel) => [panel.name, panel]))
  const getPanel = (name: string): CardViewPanel =>
    builtin.get(name) ?? cardViewPanels.createAttributesPanel(name)
  const isAvailable = (panel: CardViewPanel) => panel.enabled?.(view.target!) !== false

  /** The layout as it was changed here, until the server has answered. */
  const changed = shallowRef<ContainerLayout>()
  /** A tab that is getting another name. Until the server has answered, its fields go by the old one. */
  const renamed = shallowRef<{ from: string; to: string }>()

  const completed = (arranged?: ContainerLayout) => {
    const ofFields = (view.attributes ?? []).flatMap(({ container }) =>
      !container || container === '__top__'
        ? []
        : container === renamed.value?.from
          ? renamed.value.to
          : container,
    )
    const names = view.savedLayout ? ofFields : [...builtin.keys(), ...ofFields]
    return completeLayout(arranged ?? view.savedLayout, names)
  }
  const layout = computed(() => completed(changed.value))
  const isTaken = (name: string) => layout.value.flat().includes(name)

  /** One or none for each section: the tab that was chosen there. */
  const chosen = shallowRef<readonly string[]>([])
  const sections = computed(() =>
    layout.value.flatMap((names, index): PanelSection | [] => {
      const panels = names.map(getPanel).filter(isAvailable)
      const current = panels.findLast(({ name }) => chosen.value.includes(name)) ?? panels[0]
      return current ? { index, panels, current } : []
    }),
  )

  function select(name: string): void {
    const around = layout.value.find((names) => names.includes(name)) ?? []
    chosen.value = [...chosen.value.filter((other) => !around.includes(other)), name]
  }

  const inTurn = makeTurns()

  /** Tabs that don't show for this card keep their places, and what colleagues have arranged meanwhile stays. */
  function save(change: (sections: ContainerLayout) => ContainerLayout): Promise<void> {
    const next = (changed.value = change(layout.value))
    const settled = () => {
      if (changed.value === next) changed.value = undefined
    }
    const { ownModel } = view
    const project = view.project!
    const saved = inTurn(async () => {
      await alerted(cardModelStore.loader().reload(ownModel ?? cardModelStore.getProjectModel(project)))
      await cardModelActions.updateAttrContainers(project, ownModel, change(completed()))
    })
    saved.then(settled, settled)
    return saved
  }

  return proxyRefs({
    /** A tab is being dragged, perhaps to a place between two sections. */
    isSorting: ref(false),
    sections,
    select,
    getPanel,

    /** The container whose fields a tab shows. */
    containerOf: (name: string) => (name === renamed.value?.to ? renamed.value.from : name),

    /** Whether an option of a tab is on for this card; null for one that the tab doesn't have. */
    isPanelOptionEnabled(panelName: string, optionName: string): boolean | null {
      const option = getPanel(panelName).options.find(({ name }) => name === optionName)
      return option ? option.enabled(view.target!) : null
    },

    /** Tabs that could show and were taken out. */
    hidden: computed(() =>
      view.savedLayout
        ? [...builtin.values()].filter((panel) => !isTaken(panel.name) && isAvailable(panel))
        : [],
    ),

    move(name: string, place: TabPlace): void {
      void save((sections) => moveTab(sections, name, place))
      select(name)
    },

    add(name: string, section: number): Promise<void> | undefined {
      if (!name || isTaken(name)) return
      const saved = save((sections) => moveTab(sections, name, { section, isNew: !sections.length }))
      select(name)
      return saved
    },

    hide(name: string): void {
      void save((sections) => removeTab(sections, name))
    },

    rename(from: string, to: string): void {
      if (!to || isTaken(to)) return
      changed.value = layout.value.map((names) => names.map((name) => (name === from ? to : name)))
      renamed.value = { from, to }
      select(to)
      const settled = () => (changed.value = renamed.value = undefined)
      cardModelActions.renameAttrContainer(view.project!, view.ownModel, from, to).then(settled, settled)
    },

    /** Its fields stay, in no tab. */
    remove(name: string): void {
      void swalService.confirmDelete(() =>
        cardModelActions.removeAttrContainer(view.project!, view.ownModel, name),
      )
    },
  })
}
