import { anybody, type Controller } from '../rest/Controller'
import { form } from '../rest/form'
import { parseJson } from '../rest/parseJson'

const shownLevels = ['WARN', 'ERROR', 'FATAL']

const readMessages = form.list(form.record({ text: form.text, params: form.record({ level: form.text }) }))

/** Log messages of the client; the serious ones appear in the terminal. */
export const Message: Controller = {
  path: 'rest/message',
  actions: {
    'PUT ': anybody(({ body }, { print }) => {
      for (const { text, params } of readMessages(parseJson(body.toString())) ?? []) {
        if (params?.level && shownLevels.includes(params.level))
          print(`${params.level} in the browser: ${text}`)
      }
    }),
  },
}
