import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { Exchange } from '../http/Exchange'
import { pathNames } from '../http/pathNames'
import { reply } from '../http/reply'
import { RequestFailure } from '../http/RequestFailure'
import type { Services } from '../Services'
import { pictureType } from './pictureType'

/** The pictures of one folder of the sample library, and those that were uploaded in their place. */
export const answerPictures =
  (folder: string) =>
  async ({ path, response }: Exchange, { uploads }: Services): Promise<void> => {
    const [name = ''] = pathNames(path)
    const file = join(resolve(import.meta.dirname, '../../library', folder), name)
    const isDrawn = name.endsWith('.svg') && existsSync(file)
    const bytes = await (isDrawn ? readFile(file) : uploads.read(name))
    const type = isDrawn ? 'image/svg+xml' : bytes && pictureType(bytes)
    if (!bytes || !type) throw new RequestFailure(400, `There is no picture ${path}.`)
    reply(response, 200, bytes, { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' })
  }
