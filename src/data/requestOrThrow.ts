import type { HttpResponse } from '@/data/fetchResponse'
import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'

/** For requests whose answer becomes a record: a refusal fails like a lost connection. */
export async function requestOrThrow<Data>(
  ...request: Parameters<typeof RestClient.restRequest>
): Promise<HttpResponse<Data>> {
  const response = await RestClient.restRequest<Data>(...request)
  if (isRefusal(response.data)) throw new Error(`The server has refused ${request[1]} ${String(request[2])}`)
  return response
}
