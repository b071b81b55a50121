import type { IncomingMessage, ServerResponse } from 'node:http'
import { replyJson } from './http/reply'

export interface BackEndOptions {
  /** Where accounts and documents are kept; without it they live in memory. */
  stateFolder?: string
}

export interface BackEnd {
  handle: (request: IncomingMessage, response: ServerResponse, next: () => void) => void
  close: () => Promise<void>
}

export async function createBackEnd(_options: BackEndOptions = {}): Promise<BackEnd> {
  return {
    handle(request, response, next) {
      const { pathname } = new URL(request.url ?? '/', 'http://localhost')
      if (pathname === '/server/healthcheck') replyJson(response, { status: 'OK' })
      else if (pathname.startsWith('/server/')) replyJson(response, {}, 501)
      else next()
    },
    async close() {},
  }
}
