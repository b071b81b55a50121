import type { HttpResponse } from '@/data/fetchResponse'

/** Creates a successful response of the server. Its type fits every type that a caller expects. */
export const createResponseForTest = (data: unknown = null): HttpResponse<never> => ({
  data: data as never,
  status: 200,
  statusText: 'OK',
  headers: new Headers(),
  config: { url: '' },
})
