import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendResponse } from '../http/sendResponse'
import { HttpError } from '../http/HttpError'
import type { Services } from '../Services'
import { detectImageType } from './detectImageType'

/** The pictures of one folder of the sample library, and those that were uploaded in their place. */
export const createImageHandler =
  (folder: string) =>
  async ({ path, response }: HttpExchange, { uploads }: Services): Promise<void> => {
    const [name = ''] = parsePathSegments(path)
    const file = join(resolve(import.meta.dirname, '../../library', folder), name)
    const isDrawn = name.endsWith('.svg') && existsSync(file)
    const bytes = await (isDrawn ? readFile(file) : uploads.read(name))
    const type = isDrawn ? 'image/svg+xml' : bytes && detectImageType(bytes)
    if (!bytes || !type) throw new HttpError(400, `There is no picture ${path}.`)
    sendResponse(response, 200, bytes, { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' })
  }
