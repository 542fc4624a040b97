/*
 * Carries schedules between the editor, the server and the stores. `convertTaskToselected` turns a
 * stored schedule into choices in local time, `convertSelectedToTask` turns those back into UTC,
 * and `add` or `update` sends the result. Both directions read the same `localClock`, so an
 * untouched selection comes back as the same schedule as long as the offset stays the same.
 * `buildRecap` puts either form into words.
 */
import type { VNode } from 'vue'
import { lazy } from '@/app/common/lazy'
import type { MenuSpec } from '@/app/common/menu'
import { forgettable } from '@/app/common/records/forgettable'
import { sendOnce, sendRemoval, type Creation } from '@/app/common/records/sendOnce'
import { alerted, holds, ifChanged, quietly, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type { Card, CardGroup, Id, Project, ProjectTask } from '@/services/records'
import { localClock } from './localClock'
import { recap } from './recap'
import { readSchedule, writeSchedule, type Recurrence, type Schedule } from './recurrence'

declare module '@/app/registry' {
  interface Services {
    projectTaskActions: ProjectTaskActions
  }
}

const ProjectTaskEditorMenu = lazy(() => import('./ProjectTaskEditorMenuComponent.vue'))

/** Before it is saved it has no id, and its template is the card that is to recur. */
export type TaskDraft = Partial<ProjectTask> & Pick<ProjectTask, 'template_id'>

type TaskValues = Schedule & Pick<ProjectTask, 'project_id'> & Partial<Pick<ProjectTask, 'groups'>>

export interface RecurrenceSelection extends Recurrence {
  groups: CardGroup[]
  /** Groups that the store does not hold. They cannot be shown, and are saved as they were. */
  otherGroupIds: Id[]
}

/**
 * The server takes the groups as `group_id`, though a `ProjectTask` holds them as `groups`.
 * Missing groups go out as null, while an empty list stays an empty list.
 */
const sent = ({ project_id, groups, recurrence, recurring_time }: TaskValues) => ({
  project_id,
  group_id: groups ?? null,
  recurrence,
  recurring_time,
})

/** Makes cards recur, and changes or ends their schedules. */
export class ProjectTaskActions extends Injectable(
  'cardGroupStore',
  'cardsService',
  'cardStore',
  'project_recurring_cardsService',
  'projectTaskStore',
  'swalService',
) {
  add(card: Card, task: TaskValues): Promise<void> {
    return forgettable(this.create(card, task))
  }

  update(task: TaskValues & { id: number }): Promise<void> {
    const { list_recurring_cards, update_recurring_card } = this.project_recurring_cardsService
    const { id, project_id, groups, recurrence, recurring_time } = task
    // The look-up gets the same values that are sent, but under the names of the stored record,
    // since it compares them with what the list returns.
    return write({
      send: update_recurring_card.prepare({ recurring_id: id, ...sent(task) }).put,
      lookUp: ifChanged(list_recurring_cards(project_id).get, { id, groups, recurrence, recurring_time }),
      save: (saved: ProjectTask) => void this.projectTaskStore.upsert(saved),
      alert: this.alert,
    })
  }

  delete(project: Pick<Project, 'id'>, { id, template_id }: ProjectTask): Promise<void> {
    const { remove_recurring_card } = this.project_recurring_cardsService
    const save = () => {
      // The template goes with its schedule. Either may have left its store by the time this runs,
      // so each is checked by itself.
      if (this.cardStore.exists(template_id)) this.cardStore.removeById(template_id)
      if (this.projectTaskStore.exists(id)) this.projectTaskStore.removeById(id)
    }
    const request = remove_recurring_card.prepare({ project_id: project.id, recurring_id: id })
    return write({ send: sendRemoval(request.delete), save })
  }

  private async create(card: Card, task: TaskValues): Promise<void> {
    const { create_recurring_card, list_recurring_cards } = this.project_recurring_cardsService
    const { post } = create_recurring_card.prepare({ card_id: card.id, ...sent(task) })
    // Used twice: now for the schedules that exist before the post, and in `find` for those that
    // exist after it. Read any later, `known` could already contain the new one.
    const { get } = list_recurring_cards(task.project_id)
    // Boards come without them.
    const known = await alerted(quietly<ProjectTask[]>(get))
    const { groups, recurrence, recurring_time } = task
    const find: Creation<ProjectTask>['find'] = async (isNew) => {
      for (const made of await quietly<ProjectTask[]>(get)) {
        // The cheap comparisons come first, so a template is requested only for a new schedule
        // with the same groups, days and time.
        if (!isNew(made) || !holds(made, { groups, recurrence, recurring_time })) continue
        const template = await quietly<Card>(this.cardsService.get_card(made.template_id).get)
        // A schedule names its template but not the card it was made from. The title tells apart
        // two cards that were given the same schedule.
        if (template.title === card.title) return made
      }
    }
    const send = sendOnce(post, { makes: 'recurring card', of: card.id, known, find })
    const created = await write<ProjectTask>({ about: card, send, alert: this.alert })
    // The schedule exists, even if its template cannot be had just now.
    await Promise.allSettled([this.cardStore.loader().get(created.template_id)])
    // Comes after the attempt to load the template, so that whoever sees the schedule appear can
    // usually find its card too.
    this.projectTaskStore.upsert(created)
  }

  convertTaskToselected(task?: Partial<ProjectTask> | null): RecurrenceSelection {
    const ids = task?.groups ?? []
    // With groups [9, 4] of which the store holds only 4, `groups` has the group 4 and
    // `otherGroupIds` is [9]. No id is lost between the two lists.
    return {
      ...readSchedule(task ?? {}, localClock()),
      groups: ids.flatMap((id) => this.cardGroupStore.tryGet(id) ?? []),
      otherGroupIds: ids.filter((id) => !this.cardGroupStore.exists(id)),
    }
  }

  convertSelectedToTask(selection: RecurrenceSelection): Schedule & Pick<ProjectTask, 'groups'> {
    // Joins both lists again, shown groups first: [9, 4] may thus come back as [4, 9]. The set
    // keeps an id once, even if its group has reached the store since the selection was made and
    // was then chosen as well.
    const groups = new Set([...selection.groups.map(({ id }) => id), ...selection.otherGroupIds])
    return { ...writeSchedule(selection, localClock()), groups: [...groups] }
  }

  /** Of the task, or else of the selection. */
  buildRecap(task?: Partial<ProjectTask> | null, selection?: RecurrenceSelection): VNode {
    // A task wins over a selection. With neither, the recap tells the proposal of `readSchedule`:
    // weekly, on the first day of the week, at 09:00.
    const shown = task || !selection ? this.convertTaskToselected(task) : selection
    return recap(shown, shown.groups)
  }

  buildEditorMenuSpec(task: TaskDraft, isEditing = false) {
    return {
      config: [{ component: ProjectTaskEditorMenu, params: { task } }],
      options: { title: isEditing ? _('Edit recurring card') : _('Make recurring card') },
    } satisfies MenuSpec
  }

  private get alert(): OnFailure {
    return this.swalService.makeAutoHttpErrorHandler([403, 409, 412])
  }
}
