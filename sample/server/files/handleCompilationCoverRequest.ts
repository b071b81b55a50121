import { readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendJson } from '../http/sendResponse'
import type { Services } from '../Services'
import { createImageHandler } from './createImageHandler'

const folder = 'compilation-covers'
const answerCover = createImageHandler(folder)

/** Below "qor/": the covers that a compilation can choose from, and their list. */
export async function handleCompilationCoverRequest(
  exchange: HttpExchange,
  services: Services,
): Promise<void> {
  const name = parsePathSegments(exchange.path)[1] ?? ''
  if (name !== 'compilationCoversList.json') return answerCover({ ...exchange, path: `/${name}` }, services)
  const names = readdirSync(resolve(import.meta.dirname, '../../library', folder)).sort()
  sendJson(
    exchange.response,
    names.map((fileName) => ({ fileName, relativePath: `${folder}/qor/${fileName}` })),
  )
}
