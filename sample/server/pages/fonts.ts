import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { sendResponse } from '../http/sendResponse'

const compress = promisify(gzip)

/** One day. */
export const fontCacheControl = 'max-age=86400'

/** Returns the path of the font file for a URL, or undefined if the URL does not belong to a font. */
export const findFont = (urlPath: string, folders: readonly string[]): string | undefined =>
  /^\/fonts\/[\w-]+\.(otf|ttf)$/.test(urlPath)
    ? folders.map((folder) => join(folder, urlPath)).find((file) => existsSync(file))
    : undefined

/** Sends a font with gzip compression, which halves its size. Vite does not compress fonts. */
export async function sendCompressedFont(response: ServerResponse, file: string): Promise<void> {
  sendResponse(response, 200, await compress(await readFile(file)), {
    'Content-Type': `font/${extname(file).slice(1)}`,
    'Content-Encoding': 'gzip',
    'Cache-Control': fontCacheControl,
  })
}
