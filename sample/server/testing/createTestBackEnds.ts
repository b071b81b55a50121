import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createBackEnd, type BackEnd, type BackEndOptions } from '../createBackEnd'
import { readBody } from '../http/readBody'
import { sendJson, sendResponse } from '../http/sendResponse'
import { callTestAction } from './testActions'
import { TestBackEnd } from './TestBackEnd'

/** The cookie with the id of the back end that a browser profile uses. */
const cookieName = 'sample-server'

/**
 * Creates a back end in memory for each browser profile that calls `startNewBackEnd`, so that tests can run at the same
 * time. Two profiles with the same cookie share a back end, so that tests can simulate two devices of one user. All
 * browsers without a cookie share one back end, too.
 */
export async function createTestBackEnds(options: BackEndOptions): Promise<BackEnd> {
  const sharedBackEnd = new TestBackEnd(await createBackEnd(options))
  const backEnds = new Map<string, TestBackEnd>()

  function findBackEnd({ headers }: IncomingMessage): TestBackEnd {
    const [, id = ''] = new RegExp(`(?:^|; )${cookieName}=([\\w-]+)`).exec(headers.cookie ?? '') ?? []
    return backEnds.get(id) ?? sharedBackEnd
  }

  async function startNewBackEnd(response: ServerResponse): Promise<void> {
    const id = randomUUID()
    backEnds.set(id, new TestBackEnd(await createBackEnd(options)))
    sendResponse(response, 200, JSON.stringify(id), {
      'Content-Type': 'application/json',
      'Set-Cookie': `${cookieName}=${id}; Path=/`,
    })
  }

  async function handleTestAction(
    name: string,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> {
    if (name === 'startNewBackEnd') return startNewBackEnd(response)
    sendJson(response, await callTestAction(findBackEnd(request), name, await readBody(request, Infinity)))
  }

  return {
    services: sharedBackEnd.backEnd.services,
    handleRequest(request, response, next) {
      const [, actionName] = /^\/server\/test\/(\w+)$/.exec(request.url ?? '') ?? []
      const handling = actionName
        ? handleTestAction(actionName, request, response)
        : findBackEnd(request).handleRequest(request, response, next)
      handling.catch((error: unknown) => sendJson(response, { message: String(error) }, 400))
    },
    async close() {
      await Promise.all([sharedBackEnd, ...backEnds.values()].map(({ backEnd }) => backEnd.close()))
    },
  }
}
