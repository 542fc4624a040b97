import { ApiFailure, type ApiResponse } from './apiTypes'
import { readAnew } from './lostReads'

export interface Message {
  method: string
  url: string
  headers: Headers
  body?: string | FormData
  /** Send the cookies of the server, even when the page comes from elsewhere. */
  withCookies: boolean
  patience: number
  onProgress?: (percent: number) => void
}

/** An answer as it came, whatever it says. */
export interface Answer {
  status: number
  headers: (name: string) => string | null
  text: string
}

export const transmit = (message: Message): Promise<Answer> =>
  message.body instanceof FormData ? upload(message) : exchange(message)

/** So long a server may be at work on a write. Most gateways give up by then, too. */
export const longestWork = 60_000

async function exchange({ method, url, headers, body, withCookies, patience }: Message): Promise<Answer> {
  const credentials = withCookies ? 'include' : 'omit'
  const ask = (signal: AbortSignal) => fetch(url, { method, headers, body, credentials, signal })
  const read = async (answer: Response): Promise<Answer> => ({
    status: answer.status,
    headers: (name) => answer.headers.get(name),
    text: await answer.text(),
  })
  // A long list may take its time, as long as it has begun to come.
  if (method === 'GET') return read(await readAnew(ask, AbortSignal.timeout(patience)))
  return read(await ask(AbortSignal.timeout(Math.min(patience, longestWork))))
}

/** Uploads use the older interface, the only one that reports progress. */
function upload({ method, url, headers, body, withCookies, patience, onProgress }: Message): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, url)
    request.withCredentials = withCookies
    for (const [name, value] of headers) request.setRequestHeader(name, value)

    // A large file may take its time, as long as it moves.
    let stalled: ReturnType<typeof setTimeout>
    const waitOn = () => {
      clearTimeout(stalled)
      stalled = setTimeout(() => request.abort(), patience)
    }
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      waitOn()
      if (lengthComputable) onProgress?.(Math.floor((100 * loaded) / total))
    }
    request.onload = () =>
      resolve({
        status: request.status,
        headers: (name) => request.getResponseHeader(name),
        text: request.responseText,
      })
    request.onerror = request.onabort = () => reject(new ApiFailure(0))
    request.onloadend = () => clearTimeout(stalled)
    waitOn()
    request.send(body)
  })
}

/** The data of an answer; throws when it is a refusal, or not from the server at all. */
export function readAnswer({ status, headers, text }: Answer): ApiResponse {
  const ok = status >= 200 && status < 300
  if (ok && !text) return { data: null, status, headers }
  if (ok && headers('Content-Type')?.startsWith('text/plain')) return { data: text, status, headers }
  let data: unknown
  try {
    data = JSON.parse(text)
  } catch {
    // Some proxy or sign-in page of the network spoke in the server's place.
    throw new ApiFailure(ok ? 0 : status)
  }
  if (!ok) throw new ApiFailure(status, data ?? {}, headers)
  return { data, status, headers }
}
