import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'

/** Sends a request to the server and throws if the server refuses it. */
export async function requestOrThrow<Data>(
  ...request: Parameters<typeof RestClient.restRequest>
): Promise<HttpResponse<Data>> {
  const response = await RestClient.restRequest<Data>(...request)
  if (isRefusal(response.data)) throw new Error(`The server refused ${request[1]} ${String(request[2])}`)
  return response
}
