import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createBackEnd, type BackEnd, type BackEndOptions } from '../createBackEnd'
import { readBody } from '../http/readBody'
import { sendResponse, sendJson } from '../http/sendResponse'
import { callTestAction } from './testActions'
import { TestRoom } from './TestRoom'

const cookieName = 'sample-server'

/**
 * Back-ends in memory, one for each browser profile that asks for a fresh one: so tests side by side
 * never meet. Two profiles with the same cookie share theirs, like two devices of one user.
 */
export async function createTestBackEnds(options: BackEndOptions): Promise<BackEnd> {
  const common = new TestRoom(await createBackEnd(options))
  const rooms = new Map<string, TestRoom>()
  const roomOf = ({ headers }: IncomingMessage): TestRoom => {
    const [, name = ''] = new RegExp(`(?:^|; )${cookieName}=([\\w-]+)`).exec(headers.cookie ?? '') ?? []
    return rooms.get(name) ?? common
  }

  async function answerTest(name: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (name !== 'freshServer') {
      const answer = await callTestAction(roomOf(request), name, await readBody(request, Infinity))
      return sendJson(response, answer)
    }
    const room = randomUUID()
    rooms.set(room, new TestRoom(await createBackEnd(options)))
    sendResponse(response, 200, JSON.stringify(room), {
      'Content-Type': 'application/json',
      'Set-Cookie': `${cookieName}=${room}; Path=/`,
    })
  }

  return {
    services: common.backEnd.services,
    handle(request, response, next) {
      const [, name] = /^\/server\/test\/(\w+)$/.exec(request.url ?? '') ?? []
      const answer = name
        ? answerTest(name, request, response)
        : roomOf(request).handle(request, response, next)
      answer.catch((error: unknown) => sendJson(response, { message: String(error) }, 400))
    },
    async close() {
      await Promise.all([common, ...rooms.values()].map(({ backEnd }) => backEnd.close()))
    },
  }
}
