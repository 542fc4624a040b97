import { isMirror, targetIdOf } from '@/app/card/store/links'
import { keepTrying } from '@/app/common/records/tryLater'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { LoadFailure } from '@/store'
import type { CardViewProps } from '../cardViewProps'

/** What can be said of a card that does not show. */
export interface Refusal {
  message: string
  /** What the user can do about it. */
  hint?: string
  /** Another try may succeed. */
  isPassing?: boolean
}

export interface ShownCard {
  /** The card whose fields show: for a mirror, the one that it stands for. */
  target?: Card
  refusal?: Refusal
}

const passing = (): Refusal => ({
  message: _('This card could not be loaded'),
  hint: _('Check your connection and try again.'),
  isPassing: true,
})

function explain({ status }: LoadFailure): Refusal {
  if (status !== 403) return passing()
  return {
    message: _('You are not allowed to access the target of the link'),
    hint: _('Ask a member of its workspace to invite you.'),
  }
}

/** The records around a card that no open board has brought. It shows without those that are late. */
function loadRelated(target: Card): Promise<void> {
  const { boardContext, cardGroupStore, cardStateStore, cardStore, projectLogTypeStore } = services
  const needsArchived = boardContext.isActive() && boardContext.areArchivedIncluded()
  const parent = { id: target.parent_id ?? target.id }
  return keepTrying(() =>
    Promise.all([
      cardStore.loader().loadDescendantsOf(target),
      projectLogTypeStore.loader().loadAll({ id: target.project_id }),
      cardGroupStore.loader().loadAllAvailableForCard(parent),
      cardStateStore.loader().loadAvailableForCard(target),
      needsArchived && cardStore.loader().loadArchivedDescendantsOf(target),
    ]),
  )
}

async function findTarget(card: Card, isShared?: boolean): Promise<ShownCard> {
  if (!isMirror(card)) return { target: card }
  const id = targetIdOf(card)
  if (card.broken_link || id == null) {
    return {
      refusal: {
        message: _('The link target has been deleted'),
        hint: _('This link leads nowhere any more and can be deleted, too.'),
      },
    }
  }
  // A guest cannot ask for the target, but the mirror has brought its fields.
  if (isShared && !services.cardStore.exists(id)) return { target: card }
  try {
    return { target: await services.cardStore.loader().get(id) }
  } catch (failure) {
    return { refusal: explain(failure as LoadFailure) }
  }
}

/** Finds the card to show, and gets all that it needs to be drawn. */
export async function loadCard({
  card,
  loadRelated: withRelated,
  isShared,
}: CardViewProps): Promise<ShownCard> {
  const shown = await findTarget(card, isShared)
  const { target } = shown
  if (!target) return shown
  try {
    // What the open board has brought is of no help for a card from elsewhere.
    const related = (withRelated || target.project_id !== card.project_id) && loadRelated(target)
    if (withRelated) await related
    const { cardModelStore, cardStore, projectStore } = services
    const [, project] = await Promise.all(
      [card, target].map(({ project_id }) => projectStore.loader().get(project_id)),
    )
    // Nobody tells the cards when their workspace is archived or restored.
    if (!target.is_archived && !!target.is_parent_archived !== project.is_archived && !target._temp)
      void cardStore
        .loader()
        .get.load(target.id)
        .catch(() => {})
    // A card type that may not be seen leaves the card without fields.
    await keepTrying(() => cardModelStore.loader().getForCard(target))
    return shown
  } catch {
    return { refusal: passing() }
  }
}
