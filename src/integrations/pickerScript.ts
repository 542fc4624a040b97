import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

interface ScriptSpec<Api> {
  src: string
  /** What the script puts on the window. */
  api(): Api | undefined
  /** What the server's configuration has for it. Left out where it has no say. */
  key?: () => string | null | undefined
  attributes?(): Record<string, string>
}

/**
 * The script of a cloud storage's picker. It is added to the page once, and again if it failed to come; but never
 * on a server that isn't set up for it, since it can read all that the page holds.
 */
export class PickerScript<Api> {
  private loading?: Promise<void>

  constructor(private readonly spec: ScriptSpec<Api>) {}

  /** Ahead of the first pick: browsers let a picker open its window only right after a click. */
  preload(): void {
    void services.config.then(() => this.load())
  }

  /** Answers nothing when the script doesn't come, which the user has been told by then. */
  async need(): Promise<Api | undefined> {
    const api = await this.load()
    if (!api) reportMissingPicker()
    return api
  }

  private async load(): Promise<Api | undefined> {
    const { key } = this.spec
    if (!this.spec.api() && (!key || key())) await (this.loading ??= this.add())
    return this.spec.api()
  }

  private add(): Promise<void> {
    const script = document.createElement('script')
    for (const [name, value] of Object.entries({ ...this.spec.attributes?.(), src: this.spec.src }))
      script.setAttribute(name, value)
    return new Promise((resolve) => {
      script.onload = script.onerror = () => {
        if (!this.spec.api()) script.remove()
        this.loading = undefined
        resolve()
      }
      document.head.append(script)
    })
  }
}

export const reportMissingPicker = (): void => void services.swalService.error(_('An error occured'))
