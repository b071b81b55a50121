import { readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendJson } from '../http/sendResponse'
import type { Services } from '../Services'
import { createImageHandler } from './createImageHandler'

const folder = 'compilation-covers'
const handleImageRequest = createImageHandler(folder)

/** Sends one of the covers that users can choose for a compilation, or the list of these covers. */
export async function handleCompilationCoverRequest(
  exchange: HttpExchange,
  services: Services,
): Promise<void> {
  // The first part of the path is the edition. The covers are the same for all editions.
  const name = parsePathSegments(exchange.path)[1] ?? ''
  if (name !== 'compilationCoversList.json') {
    return handleImageRequest({ ...exchange, path: `/${name}` }, services)
  }
  const fileNames = readdirSync(resolve(import.meta.dirname, '../../library', folder)).sort()
  sendJson(
    exchange.response,
    fileNames.map((fileName) => ({ fileName, relativePath: `${folder}/qor/${fileName}` })),
  )
}
