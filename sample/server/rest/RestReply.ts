import type { OutgoingHttpHeaders } from 'node:http'

/** An answer that is no JSON value: a picture, a page, a redirect. */
export class RestReply {
  constructor(
    readonly headers: OutgoingHttpHeaders,
    readonly body: string | Buffer = '',
    readonly status = 200,
  ) {}
}

export const redirect = (address: string): RestReply => new RestReply({ Location: address }, '', 302)
