import { isRefusal } from '@/data/isRefusal'
import { RestClient } from '@/data/RestClient'

/** The data of a REST answer; a refusal is rejected, for it must not be taken for a record. */
export async function askRest<Data>(...request: Parameters<typeof RestClient.restRequest>): Promise<Data> {
  const { data } = await RestClient.restRequest<Data>(...request)
  if (isRefusal(data)) throw new Error(`The server has refused "${request[2]}"`)
  return data
}
