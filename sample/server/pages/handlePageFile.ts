import type { HttpExchange } from '../http/HttpExchange'
import { findFont, fontCacheControl, sendCompressedFont } from './fonts'
import { hasBrotliFile } from './hasBrotliFile'
import { isBuiltFile } from './isBuiltFile'

/**
 * Handles the request for a file of the application. Sends a font with gzip compression itself. For all other files,
 * sets the headers, and calls `next` to let Vite send the file. `queryString` is empty or starts with a question mark.
 */
export function handlePageFile(
  { request, response, path }: HttpExchange,
  queryString: string,
  pageFolders: readonly string[],
  next: () => void,
): void {
  const acceptedEncodings = String(request.headers['accept-encoding'])
  const hasBrotli = hasBrotliFile(path, pageFolders)
  const usesBrotli = hasBrotli && /\bbr\b/.test(acceptedEncodings)
  if (hasBrotli) response.appendHeader('Vary', 'Accept-Encoding')

  const font = findFont(path, pageFolders)
  const usesGzip = font && !usesBrotli && /\bgzip\b/.test(acceptedEncodings)
  if (usesGzip) {
    sendCompressedFont(response, font).catch(() => next())
    return
  }

  if (isBuiltFile(path, pageFolders)) {
    response.setHeader('Cache-Control', 'max-age=31536000, immutable')
  } else if (font) {
    response.setHeader('Cache-Control', fontCacheControl)
  }
  // Vite sets Content-Type and Content-Encoding according to the file name.
  if (usesBrotli) request.url = `${path}.br${queryString}`
  next()
}
