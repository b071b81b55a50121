import { allowAnyone, type Controller } from '../rest/Controller'

/** Messages from the contact form. They are only printed in the terminal. */
export const Contact: Controller = {
  path: 'rest/contact',
  actions: {
    'POST sendMessage': allowAnyone(({ data }, { print }) => {
      print(`Message from ${String(data.name)} <${String(data.email)}>: ${String(data.message)}`)
      return {}
    }),
  },
}
