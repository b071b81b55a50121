import type { Message as ClientMessage } from '@/core/logging/Message'
import { anybody, type Controller } from '../rest/Controller'

const shownLevels = ['WARN', 'ERROR', 'FATAL']

/** Log messages of the client; the serious ones appear in the terminal. */
export const Message: Controller = {
  path: 'rest/message',
  actions: {
    'PUT ': anybody(({ body }, { print }) => {
      const messages = JSON.parse(body.toString()) as Partial<ClientMessage>[]
      for (const { text, params } of messages) {
        if (shownLevels.includes(String(params?.level))) print(`${params?.level} in the browser: ${text}`)
      }
    }),
  },
}
