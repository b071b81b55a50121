import type { HttpResponse } from '@/data/fetchResponse'

/** For tests: a good answer of the server, which fits whatever type its asker expects. */
export const createResponseForTest = (data: unknown = null): HttpResponse<never> => ({
  data: data as never,
  status: 200,
  statusText: 'OK',
  headers: new Headers(),
  config: { url: '' },
})
