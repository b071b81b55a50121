/*
 * Reads a request body as a JSON list of log entries and prints one line for each entry whose
 * level is in `printedLevels`.
 */
import { allowAnyone, type Controller } from '../rest/Controller'
import { parsers } from '../rest/parsers'
import { parseJson } from '../rest/parseJson'

const printedLevels = ['WARN', 'ERROR', 'FATAL']

const parseMessages = parsers.list(
  parsers.object({ text: parsers.text, params: parsers.object({ level: parsers.text }) }),
)

/** Receives log messages of the client. Warnings and errors are printed in the terminal. */
export const Message: Controller = {
  path: 'rest/message',
  actions: {
    'PUT ': allowAnyone(({ body }, { print }) => {
      // A body that cannot be parsed as such a list counts as empty, so nothing is printed.
      for (const { text, params } of parseMessages(parseJson(body.toString())) ?? []) {
        if (params?.level && printedLevels.includes(params.level))
          print(`${params.level} in the browser: ${text}`)
      }
    }),
  },
}
