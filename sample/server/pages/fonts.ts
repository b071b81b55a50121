import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { sendResponse } from '../http/sendResponse'

const compress = promisify(gzip)

export const fontCacheControl = 'max-age=86400'

export const findFont = (path: string, folders: readonly string[]): string | undefined =>
  /^\/fonts\/[\w-]+\.(otf|ttf)$/.test(path)
    ? folders.map((folder) => join(folder, path)).find((file) => existsSync(file))
    : undefined

/** Half as large as it is. The page server compresses texts alone. */
export async function sendCompressedFont(response: ServerResponse, file: string): Promise<void> {
  sendResponse(response, 200, await compress(await readFile(file)), {
    'Content-Type': `font/${extname(file).slice(1)}`,
    'Content-Encoding': 'gzip',
    'Cache-Control': fontCacheControl,
  })
}
