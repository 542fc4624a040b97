/** What the server has heard from an outside address. Only "success" comes with something to show. */
export interface RemoteResponse {
  status: string
  data?: unknown
}
