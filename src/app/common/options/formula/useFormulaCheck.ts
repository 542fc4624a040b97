/*
 * Asks the server about a formula half a second after its last change and keeps the answer in one
 * ref, which the caller reads. Each change first makes the run before it outdated, so neither its
 * timer nor its late answer can touch the verdict.
 */
import { shallowRef, watch, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import type { ApiRequest } from '@/services/apiTypes'
import { _ } from '../../translation'
import type { OptionsContext } from '../widget'

const delay = 500

/** What the server says of a formula. Without an error it counts as valid. */
interface Verdict {
  result?: unknown
  error?: string
}

/** Has the formula computed for the card or the workspace whenever typing pauses. */
export function useFormulaCheck(formula: Ref<string>, context: OptionsContext): Ref<Verdict> {
  const { cardsService, projectsService } = useServices()
  const verdict = shallowRef<Verdict>({})

  function request(q: string): ApiRequest<'GET'> | undefined {
    const { card, project } = context
    // The card wins when both are given. With neither, nothing is asked and the verdict stays as
    // it is.
    if (card) return cardsService.query_card(card.id, q)
    return project ? projectsService.query_project(project.id, q) : undefined
  }

  watch(
    formula,
    (text, _before, onOutdated) => {
      if (!text) return void (verdict.value = {})
      let isOutdated = false
      const judge = (said: Verdict) => {
        if (!isOutdated) verdict.value = said
      }
      const check = () =>
        request(text)?.get<Verdict>(
          ({ result }) => judge({ result }),
          ({ data }) => judge({ error: data.error || _('An error occured') }),
        )
      const timer = setTimeout(check, delay)
      // Clearing the timer cannot recall a request that was already sent, so the flag drops its
      // answer.
      onOutdated(() => {
        isOutdated = true
        clearTimeout(timer)
      })
    },
    { immediate: true },
  )
  return verdict
}
