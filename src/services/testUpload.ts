/** As much of the browser's upload interface as is used, on top of `fetch`. */
export class Uploading {
  upload: { onprogress?: (event: Partial<ProgressEvent>) => void } = {}
  status = 0
  responseText = ''
  onload?: () => void
  onloadend?: () => void
  onerror?: () => void
  onabort?: () => void
  private target: [method: string, url: string] = ['', '']
  private headers = new Headers()
  open(...target: [string, string]) {
    this.target = target
  }
  setRequestHeader(name: string, value: string) {
    this.headers.set(name, value)
  }
  getResponseHeader = () => null
  abort() {
    this.onabort?.()
  }
  async send(body: FormData) {
    // The values come out as 66 percent in `upload`, which rounds 100 * 2 / 3 down. This runs
    // before the request, so the handler must be set before `send`.
    this.upload.onprogress?.({ lengthComputable: true, loaded: 2, total: 3 })
    const response = await fetch(this.target[1], { method: this.target[0], headers: this.headers, body })
    this.status = response.status
    this.responseText = await response.text()
    // `onload` reads `status` and `responseText` at once, so both are filled by now.
    this.onload?.()
    this.onloadend?.()
  }
}
