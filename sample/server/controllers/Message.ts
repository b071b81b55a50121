import { allowAnyone, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import { parseJson } from '../rest/parseJson'

const shownLevels = ['WARN', 'ERROR', 'FATAL']

const readMessages = parsers.list(
  parsers.object({ text: parsers.text, params: parsers.object({ level: parsers.text }) }),
)

/** Log messages of the client; the serious ones appear in the terminal. */
export const Message: Controller = {
  path: 'rest/message',
  actions: {
    'PUT ': allowAnyone(({ body }, { print }) => {
      for (const { text, params } of readMessages(parseJson(body.toString())) ?? []) {
        if (params?.level && shownLevels.includes(params.level))
          print(`${params.level} in the browser: ${text}`)
      }
    }),
  },
}
