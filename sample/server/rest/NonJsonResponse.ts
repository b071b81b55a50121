import type { OutgoingHttpHeaders } from 'node:http'

/** An answer that is no JSON value: a picture, a page, a redirect. */
export class NonJsonResponse {
  constructor(
    readonly headers: OutgoingHttpHeaders,
    readonly body: string | Buffer = '',
    readonly status = 200,
  ) {}
}

export const createRedirect = (address: string): NonJsonResponse =>
  new NonJsonResponse({ Location: address }, '', 302)
