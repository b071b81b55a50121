import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { HttpError } from '../http/HttpError'
import type { HttpExchange } from '../http/HttpExchange'
import { parsePathSegments } from '../http/parsePathSegments'
import { sendResponse } from '../http/sendResponse'
import type { Services } from '../Services'
import { detectImageType } from './detectImageType'

/** Creates a request handler that sends the SVG images in a folder of the sample library, and uploaded images. */
export const createImageHandler =
  (folder: string) =>
  async ({ path, response }: HttpExchange, { uploads }: Services): Promise<void> => {
    const [name = ''] = parsePathSegments(path)
    const file = join(resolve(import.meta.dirname, '../../library', folder), name)
    const isSampleImage = name.endsWith('.svg') && existsSync(file)
    const bytes = await (isSampleImage ? readFile(file) : uploads.read(name))
    const type = isSampleImage ? 'image/svg+xml' : bytes && detectImageType(bytes)
    if (!bytes || !type) throw new HttpError(400, `The image ${path} was not found.`)
    sendResponse(response, 200, bytes, { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' })
  }
