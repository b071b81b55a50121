import { ClientConfig } from '@/core/configuration/ClientConfig'
import { allowAnyone, type Controller } from '../rest/Controller'
import { NonJsonResponse } from '../rest/NonJsonResponse'

/** The newest version of the phone and desktop applications. They compare it with their own. */
export const Info: Controller = {
  path: 'rest/info',
  actions: {
    'GET ': allowAnyone(() => {
      const { version, build_number: buildnumber } = ClientConfig
      const info = { buildnumber, iosVersion: version, androidVersion: version }
      // Phone applications expect JSON that is sent as text.
      return new NonJsonResponse({ 'Content-Type': 'text/plain; charset=utf-8' }, JSON.stringify(info))
    }),
  },
}
