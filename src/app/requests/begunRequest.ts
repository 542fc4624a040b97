import { dropTabCopy } from '@/app/common/browser/useTabCopy'
import { dropTabFiles } from '@/app/common/files/useTabFiles'

/** What a tab keeps of a request under, until it is sent. */
export const begunRequest = (form: number): string => `request-form-${form}`

/** Nothing leads to it any more. */
export function dropBegunRequest(form: number): void {
  dropTabCopy(begunRequest(form))
  dropTabFiles(begunRequest(form))
}
