import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import type { Exchange } from '../http/Exchange'
import { pathNames } from '../http/pathNames'
import { reply } from '../http/reply'
import { RequestFailure } from '../http/RequestFailure'

/** The pictures of one folder of the sample library. */
export const answerPictures =
  (folder: string) =>
  async ({ path, response }: Exchange): Promise<void> => {
    const [name = ''] = pathNames(path)
    const file = join(resolve(import.meta.dirname, '../../library', folder), name)
    if (!name.endsWith('.svg') || !existsSync(file))
      throw new RequestFailure(400, `There is no picture ${path}.`)
    reply(response, 200, await readFile(file), { 'Content-Type': 'image/svg+xml' })
  }
