import { anybody, type Controller } from '../rest/Controller'

export const Compilations: Controller = {
  path: 'rest/compilations',
  actions: {
    'GET retrieveDefaultCompilations': anybody(() => []),
  },
}
