import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import { publishLibrary } from '../../library/publishing/publishLibrary'
import { createBackEnd, type BackEnd } from '../createBackEnd'

const publicationsFolder = resolve(import.meta.dirname, '../../../.sample/publications')

export interface StartedBackEnd {
  origin: string
  services: BackEnd['services']
  close: () => Promise<void>
}

/** Starts a back end on a free port. Without `stateFolder`, it stores everything in memory. */
export async function startBackEndForTest(stateFolder?: string): Promise<StartedBackEnd> {
  await publishLibrary(publicationsFolder)
  const backEnd = await createBackEnd({ publicationsFolder, stateFolder })
  const server = createServer((request, response) =>
    backEnd.handleRequest(request, response, () => response.end()),
  )
  await new Promise<void>((onListening) => server.listen(0, '127.0.0.1', onListening))
  return {
    services: backEnd.services,
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      server.closeAllConnections()
      server.close()
      await backEnd.close()
    },
  }
}
