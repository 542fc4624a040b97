/** Ends a request with this status and the answer `{error}`, which the client shows for 400 and 403. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

export const badRequest = (message: string) => new Refusal(400, message)
export const forbidden = (message = 'You are not allowed to do this') => new Refusal(403, message)
