import { ClientConfig } from '@/core/configuration/ClientConfig'
import { anybody, type Controller } from '../rest/Controller'
import { RestReply } from '../rest/RestReply'

/** The newest version of the installed applications. */
export const Info: Controller = {
  path: 'rest/info',
  actions: {
    'GET ': anybody((_, { release }) => {
      const { version, build_number: buildnumber } = ClientConfig
      const info = { buildnumber, iosVersion: version, androidVersion: version, ...release }
      return new RestReply({ 'Content-Type': 'text/plain; charset=utf-8' }, JSON.stringify(info))
    }),
  },
}
