import type { OutgoingHttpHeaders } from 'node:http'

/** For an action that sends an image, a text or a redirect instead of JSON. */
export class NonJsonResponse {
  constructor(
    readonly headers: OutgoingHttpHeaders,
    readonly body: string | Buffer = '',
    readonly status = 200,
  ) {}
}

export const createRedirect = (url: string): NonJsonResponse =>
  new NonJsonResponse({ Location: url }, '', 302)
